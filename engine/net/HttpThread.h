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

/// A request to a web server and its answer. The network thread calls the virtual functions, one at a time.
/// If the request can't even begin, HttpThread::start() itself calls end().
class HttpTransfer {
public:
    virtual ~HttpTransfer() = default;

    /// Sets the libcurl options that only this transfer needs.
    virtual void prepare(CURL* curl) = 0;
    /// Takes bytes of the answer's body. If this returns false, the transfer pauses. After
    /// HttpThread::resume(), this function gets the same bytes again. An exception ends the transfer, and its
    /// message becomes the error.
    virtual bool receive(std::string_view bytes) = 0;
    /// Called at the end of the transfer, also after HttpThread::cancel(). `error` is empty if all went well.
    virtual void end(const std::string& error) = 0;

protected:
    /// The HTTP status of the latest answer, 0 before there is one. Network thread only.
    int status() const;

private:
    friend class HttpThread;

    static size_t writeCallback(char* bytes, size_t, size_t count, void* transfer);

    CURL* curl = nullptr;  // libcurl's handle of this transfer; null unless the transfer is running
    char curlError[CURL_ERROR_SIZE] = "";
    std::string failure;  // the reason if this program has ended the transfer, otherwise empty
};

/// The thread that does all HTTP traffic, however many requests and downloads there are. Any thread may call
/// these functions. All except stop() return at once, and they take effect in the order of the calls.
class HttpThread {
public:
    static HttpThread& getInstance();

    void start(const std::string& address, std::shared_ptr<HttpTransfer> transfer);
    void cancel(std::shared_ptr<HttpTransfer> transfer);
    void resume(std::shared_ptr<HttpTransfer> transfer);

    /// HttpTransfer::prepare() calls this if the transfer should send the cookies that earlier ones have
    /// received, and store new ones. Network thread only.
    void shareCookies(CURL* curl);
    void clearCookies();

    /// Ends all transfers with an error and waits for the thread. Later transfers fail as soon as they start.
    void stop();

private:
    HttpThread();
    bool enqueueTask(std::function<void()> task);  // returns false after stop()
    void runNetworkLoop();
    void addTransfer(const std::string& address, const std::shared_ptr<HttpTransfer>& transfer);
    void endTransfer(std::shared_ptr<HttpTransfer> transfer, CURLcode result);

    CURLM* multiHandle;  // other threads may only call curl_multi_wakeup() with it
    CURLSH* cookieShare;
    std::mutex mutex;  // guards `tasks` and `isStopped`
    std::vector<std::function<void()>> tasks;
    bool isStopped = false;
    std::vector<std::shared_ptr<HttpTransfer>> runningTransfers;  // used only by the network thread
    std::thread thread;
};

/// Replaces every byte for which `staysUnencoded` returns false by its hexadecimal code, like "%E5".
std::string percentEncode(std::string_view text, bool (*staysUnencoded)(unsigned char byte));

}  // namespace engine
