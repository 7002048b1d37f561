#include "engine/net/HttpThread.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/net/Network.h"

#include <fmt/format.h>
#include <signal.h>
#include <strings.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace engine {
namespace {

constexpr const char* shutDownText = "the network was shut down";

/// Addresses are built from file names and texts, so they may contain blanks and Chinese characters, which
/// HTTP can't send as they are. Escapes like "%20" that an address already contains don't change.
std::string escapeForHttp(const std::string& address) {
    const size_t schemeEnd = address.find("://");
    const size_t pathStart = address.find_first_of("/?", schemeEnd == std::string::npos ? 0 : schemeEnd + 3);
    if (pathStart == std::string::npos) return address;
    return address.substr(0, pathStart) +
           percentEncode(std::string_view(address).substr(pathStart),
                         [](unsigned char byte) { return byte > ' ' && byte < 0x7F; });
}

/// False for an address like "http:///folder/file", whose first folder libcurl would take for the host.
bool hasHost(std::string_view address) {
    const std::size_t hostStart = address.find("//") + 2;
    return hostStart < address.size() && address[hostStart] != '/';
}

}  // namespace

std::string percentEncode(std::string_view text, bool (*staysUnencoded)(unsigned char byte)) {
    std::string encoded;
    for (const unsigned char byte : text) {
        if (staysUnencoded(byte))
            encoded += static_cast<char>(byte);
        else
            encoded += fmt::format("%{:02X}", byte);
    }
    return encoded;
}

size_t HttpTransfer::writeCallback(char* bytes, size_t, size_t count, void* transfer) {
    HttpTransfer& self = *static_cast<HttpTransfer*>(transfer);
    try {
        return self.receive({bytes, count}) ? count : CURL_WRITEFUNC_PAUSE;
    } catch (const std::exception& error) {
        self.failure = error.what();
        return CURL_WRITEFUNC_ERROR;
    }
}

int HttpTransfer::status() const {
    long status = 0;
    if (curl) curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

HttpThread& HttpThread::getInstance() {
    // This object is never destroyed, since there may be requests until the very end of the process.
    static HttpThread& instance = *new HttpThread;
    return instance;
}

HttpThread::HttpThread() {
    if (curl_global_init(CURL_GLOBAL_DEFAULT) != CURLE_OK) throw Error("libcurl doesn't start");
    multiHandle = curl_multi_init();
    cookieShare = curl_share_init();
    curl_share_setopt(cookieShare, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
    thread = std::thread([this] { runNetworkLoop(); });
    // For programs that don't call network::stopTransfers() themselves: the thread must have ended before the
    // libraries that it uses clean up.
    std::atexit(&network::stopTransfers);
}

void HttpThread::start(const std::string& address, std::shared_ptr<HttpTransfer> transfer) {
    if (!hasHost(address)) return transfer->end("there is no host in the address");
    if (!enqueueTask([this, address, transfer] { addTransfer(address, transfer); }))
        transfer->end(shutDownText);
}

void HttpThread::cancel(std::shared_ptr<HttpTransfer> transfer) {
    enqueueTask([this, transfer = std::move(transfer)] {
        if (!transfer->curl) return;
        transfer->failure = "cancelled";
        endTransfer(transfer, CURLE_OK);
    });
}

void HttpThread::resume(std::shared_ptr<HttpTransfer> transfer) {
    enqueueTask([transfer = std::move(transfer)] {
        if (transfer->curl) curl_easy_pause(transfer->curl, CURLPAUSE_CONT);
    });
}

void HttpThread::shareCookies(CURL* curl) {
    curl_easy_setopt(curl, CURLOPT_SHARE, cookieShare);
    curl_easy_setopt(curl, CURLOPT_COOKIEFILE, "");  // switches cookies on, without reading any from a file
}

void HttpThread::clearCookies() {
    enqueueTask([this] {
        CURL* curl = curl_easy_init();
        shareCookies(curl);
        curl_easy_setopt(curl, CURLOPT_COOKIELIST, "ALL");
        curl_easy_cleanup(curl);
    });
}

void HttpThread::stop() {
    {
        const std::lock_guard lock(mutex);
        isStopped = true;
    }
    curl_multi_wakeup(multiHandle);
    if (thread.joinable()) thread.join();
}

bool HttpThread::enqueueTask(std::function<void()> task) {
    {
        const std::lock_guard lock(mutex);
        if (isStopped) return false;
        tasks.push_back(std::move(task));
    }
    curl_multi_wakeup(multiHandle);
    return true;
}

void HttpThread::runNetworkLoop() {
    // Without this, the process would end when a server closes a connection to which this thread is writing.
    sigset_t brokenPipeSignal;
    sigemptyset(&brokenPipeSignal);
    sigaddset(&brokenPipeSignal, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipeSignal, nullptr);

    for (bool isLastPass = false; !isLastPass;) {
        std::vector<std::function<void()>> dueTasks;
        {
            const std::lock_guard lock(mutex);
            dueTasks.swap(tasks);
            isLastPass = isStopped;
        }
        for (const auto& task : dueTasks) task();

        int ignoredCount = 0;
        curl_multi_perform(multiHandle, &ignoredCount);
        while (const CURLMsg* message = curl_multi_info_read(multiHandle, &ignoredCount)) {
            if (message->msg != CURLMSG_DONE) continue;
            const auto finishedTransfer = std::find_if(
                runningTransfers.begin(), runningTransfers.end(),
                [message](const auto& transfer) { return transfer->curl == message->easy_handle; });
            endTransfer(*finishedTransfer, message->data.result);
        }
        // curl_multi_perform() must run once a second, because libcurl reports progress only inside it.
        if (!isLastPass)
            curl_multi_poll(multiHandle, nullptr, 0, runningTransfers.empty() ? 60000 : 1000, nullptr);
    }

    while (!runningTransfers.empty()) {
        runningTransfers.back()->failure = shutDownText;
        endTransfer(runningTransfers.back(), CURLE_OK);
    }
}

void HttpThread::addTransfer(const std::string& address, const std::shared_ptr<HttpTransfer>& transfer) {
    CURL* curl = curl_easy_init();
    transfer->curl = curl;
    runningTransfers.push_back(transfer);

    curl_easy_setopt(curl, CURLOPT_URL, escapeForHttp(address).c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    // A redirect never leads from https to http, which isn't encrypted.
    const bool isSecure = strncasecmp(address.c_str(), "https:", 6) == 0;
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
    // Gives each download a connection of its own. With HTTP/2, all downloads from a server would share one.
    curl_easy_setopt(curl, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(curl, CURLOPT_TCP_KEEPALIVE, 1L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    // With this option, a transfer that is cancelled while its host is being looked up ends at once.
    // Otherwise this thread, and with it all other transfers, would wait for the name server.
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, transfer->curlError);
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &HttpTransfer::writeCallback);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, transfer.get());
    transfer->prepare(curl);
    curl_multi_add_handle(multiHandle, curl);
}

void HttpThread::endTransfer(std::shared_ptr<HttpTransfer> transfer, CURLcode result) {
    std::string error = std::move(transfer->failure);
    if (result != CURLE_OK && error.empty()) error = transfer->curlError;
    if (result != CURLE_OK && error.empty()) error = curl_easy_strerror(result);
    runGuarded("end of a transfer", [&] { transfer->end(error); });

    curl_multi_remove_handle(multiHandle, transfer->curl);
    curl_easy_cleanup(std::exchange(transfer->curl, nullptr));
    std::erase(runningTransfers, transfer);
}

}  // namespace engine
