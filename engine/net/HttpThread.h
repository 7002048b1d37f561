#pragma once

#include <curl/curl.h>

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace engine {

/// One exchange with a web server. The network thread calls these functions, one at a time. If the exchange
/// can't begin, HttpThread::start() itself calls end().
class Transfer {
public:
    virtual ~Transfer() = default;

    /// Sets the options that only this transfer needs; address, redirects and the like are set already.
    virtual void prepare(CURL* easy) = 0;
    /// Takes bytes of the answer's body. If it returns false, it has taken none of them, and gets them again
    /// after HttpThread::resume(). An exception ends the transfer with its message.
    virtual bool receive(std::string_view bytes) = 0;
    /// The last call, also after HttpThread::cancel(). The error is empty when all went well.
    virtual void end(const std::string& error) = 0;

protected:
    /// The status of the latest answer, 0 before there is one. For the network thread.
    int status() const;

private:
    friend class HttpThread;

    static size_t write(char* bytes, size_t, size_t count, void* transfer);

    CURL* easy = nullptr;  // null unless the transfer is running
    char curlError[CURL_ERROR_SIZE] = "";
    std::string failure;  // why this side has ended the transfer
};

/// All HTTP traffic goes through this one thread, however many requests and downloads there are. Any thread
/// may call. Every call but stop() returns at once, and the calls take effect in their order.
class HttpThread {
public:
    static HttpThread& getInstance();

    void start(const std::string& address, std::shared_ptr<Transfer> transfer);
    void cancel(std::shared_ptr<Transfer> transfer);
    void resume(std::shared_ptr<Transfer> transfer);

    /// For prepare(): this transfer sends the cookies of earlier ones and keeps new ones.
    void shareCookies(CURL* easy);
    void forgetCookies();

    /// Ends all transfers with an error and waits for the thread. Later transfers fail as soon as they start.
    void stop();

private:
    HttpThread();
    bool run(std::function<void()> task);  // false after stop()
    void work();
    void add(const std::string& address, const std::shared_ptr<Transfer>& transfer);
    void end(std::shared_ptr<Transfer> transfer, CURLcode result);

    CURLM* multi;  // other threads may only call curl_multi_wakeup() with it
    CURLSH* cookies;
    std::mutex mutex;  // guards tasks and isStopped
    std::vector<std::function<void()>> tasks;
    bool isStopped = false;
    std::vector<std::shared_ptr<Transfer>> running;  // used only by the thread itself
    std::thread thread;
};

/// Replaces every byte for which `isPlain` returns false by its code, like "%E5".
std::string percentEncode(std::string_view text, bool (*isPlain)(unsigned char letter));

}  // namespace engine
