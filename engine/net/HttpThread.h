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

/// One exchange with a web server. The network thread calls all of it, but never two functions at once. What
/// can't even begin ends inside HttpThread::start().
class Transfer {
public:
    virtual ~Transfer() = default;

    /// Sets what is special about this one; address, redirects and the like are settled already.
    virtual void prepare(CURL* easy) = 0;
    /// Takes bytes of the answer's body. False takes none of them; they come again after
    /// HttpThread::resume(). An exception ends the transfer with its message.
    virtual bool receive(std::string_view bytes) = 0;
    /// The last call, also after HttpThread::cancel(): an empty text when all went well.
    virtual void end(const std::string& error) = 0;

protected:
    /// The status of the latest answer, 0 before there is one. For the network thread.
    int status() const;

private:
    friend class HttpThread;

    static size_t write(char* bytes, size_t, size_t count, void* transfer);

    CURL* easy = nullptr;  // while it runs
    char curlError[CURL_ERROR_SIZE] = "";
    std::string failure;  // of receive()
};

/// Everything that goes over HTTP goes through this one thread, however many requests and downloads there
/// are. Any thread may call; each call returns at once and they take effect in their order.
class HttpThread {
public:
    static HttpThread& getInstance();

    void start(const std::string& address, std::shared_ptr<Transfer> transfer);
    void cancel(std::shared_ptr<Transfer> transfer);
    void resume(std::shared_ptr<Transfer> transfer);

    /// For prepare(): this transfer sends the cookies of earlier ones and keeps new ones.
    void shareCookies(CURL* easy);
    void forgetCookies();

    /// Ends all transfers with an error, and later ones as soon as they start.
    void stop();

private:
    HttpThread();
    bool run(std::function<void()> task);  // false after stop()
    void work();
    void add(const std::string& address, const std::shared_ptr<Transfer>& transfer);
    void end(std::shared_ptr<Transfer> transfer, CURLcode result);

    CURLM* multi;
    CURLSH* cookies;
    std::mutex mutex;  // guards tasks and isStopped
    std::vector<std::function<void()>> tasks;
    bool isStopped = false;
    std::vector<std::shared_ptr<Transfer>> running;  // belongs to the thread, like all of curl
    std::thread thread;
};

/// "%E5" for every byte that `isPlain` refuses.
std::string percentEncode(std::string_view text, bool (*isPlain)(unsigned char letter));

}  // namespace engine
