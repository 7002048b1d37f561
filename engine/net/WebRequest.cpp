#include "engine/net/WebRequest.h"

#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/core/Background.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/MainThread.h"
#include "engine/net/HttpThread.h"
#include "engine/net/LocalFile.h"

#include <fmt/format.h>
#include <strings.h>
#include <unistd.h>

#include <atomic>
#include <cassert>
#include <chrono>
#include <limits>
#include <optional>
#include <utility>

namespace engine {
namespace {

using SteadyClock = std::chrono::steady_clock;

/// When the last pointer to a request is destroyed, the request gets this long to reach its server. Without a
/// limit, connections to servers that don't answer would accumulate.
constexpr std::chrono::seconds abandonedRequestTimeout{60};

bool isWebAddress(const std::string& address) {
    return strncasecmp(address.c_str(), "http://", 7) == 0 ||
           strncasecmp(address.c_str(), "https://", 8) == 0;
}

/// A file that gets its final name when it is complete, and is deleted otherwise.
class TemporaryFile {
public:
    explicit TemporaryFile(const std::string& finalPath)
        : finalPath(finalPath), temporaryPath(files::temporaryPathFor(finalPath)) {
        writer.emplace(temporaryPath, FileWriter::Start::empty);
    }
    ~TemporaryFile() {
        writer.reset();
        unlink(temporaryPath.c_str());
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;

    void write(std::string_view bytes) { writer->write(bytes); }
    std::uint64_t length() const { return writer->length(); }
    void complete() {
        writer->close();
        files::rename(temporaryPath, finalPath);
    }

private:
    const std::string finalPath;
    const std::string temporaryPath;
    std::optional<FileWriter> writer;
};

std::string urlEncodedForm(const FormFields& fields) {
    std::string body;
    for (const auto& [name, value] : fields) {
        if (!body.empty()) body += '&';
        body += urlEncoded(name) + '=' + urlEncoded(value);
    }
    return body;
}

}  // namespace

std::string urlEncoded(std::string_view text) {
    return percentEncode(text, [](unsigned char byte) {
        return (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') ||
               std::string_view("-._~").find(byte) != std::string_view::npos;
    });
}

/// The data that a WebRequest on the main thread shares with the thread that fetches the answer.
struct WebRequest::RequestAndResponse final : HttpTransfer, std::enable_shared_from_this<RequestAndResponse> {
    enum class Method { get, post, postMultipart, put };

    RequestAndResponse(Method method, std::string address, WebRequestOptions options)
        : method(method), address(std::move(address)), options(std::move(options)) {
        if (this->options.needsMd5) digest.emplace(Digest::Kind::md5);
    }
    ~RequestAndResponse() override;

    // The main thread calls these functions.
    void send();
    void checkTimeLimit();
    void stop(const std::string& errorMessage);
    void finish(const std::string& errorMessage);

    // The thread that fetches the answer calls these functions. HttpThread::start() may call end(), too.
    void readFile();
    void prepare(CURL* curl) override;
    int reportProgress(double totalBytes, double receivedBytes);
    bool receive(std::string_view chunk) override;
    void storeChunk(std::string_view chunk);
    void end(const std::string& errorMessage) override;

    const Method method;
    const std::string address;
    const WebRequestOptions options;
    std::string requestBody;
    std::vector<FormPart> parts;

    // The main thread uses these members.
    bool isDone = false;
    std::string error;
    int httpStatus = 0;
    std::string bytes;
    std::string md5;
    double deadline = std::numeric_limits<double>::infinity();

    // The thread that fetches the answer uses these members until end().
    std::string receivedBody;
    std::optional<TemporaryFile> temporaryFile;
    std::optional<Digest> digest;
    curl_mime* form = nullptr;
    curl_slist* headers = nullptr;

    // All threads use these members.
    std::atomic<float> progress = 0;
    std::atomic<bool> isStopped = false;
    std::atomic<SteadyClock::duration> abandonedAt = SteadyClock::duration::max();
};

WebRequest::RequestAndResponse::~RequestAndResponse() {
    curl_mime_free(form);
    curl_slist_free_all(headers);
}

void WebRequest::RequestAndResponse::send() {
    assert(mainThread::isCurrent());
    if (options.timeLimit > 0) deadline = Clock::getInstance().realSeconds() + options.timeLimit;
    if (isWebAddress(address))
        HttpThread::getInstance().start(address, shared_from_this());
    else
        background::run([self = shared_from_this()] { self->readFile(); });
}

void WebRequest::RequestAndResponse::checkTimeLimit() {
    if (!isDone && Clock::getInstance().realSeconds() > deadline)
        stop(fmt::format("no answer within {} s", options.timeLimit));
}

void WebRequest::RequestAndResponse::stop(const std::string& errorMessage) {
    if (isDone) return;
    isStopped = true;
    if (isWebAddress(address)) HttpThread::getInstance().cancel(shared_from_this());
    finish(errorMessage);
}

void WebRequest::RequestAndResponse::finish(const std::string& errorMessage) {
    isDone = true;
    error = errorMessage;
}

void WebRequest::RequestAndResponse::readFile() {
    if (isStopped) return;
    try {
        if (method != Method::get) throw Error("only a web server takes what is sent");
        std::string content = readLocalFile(address);
        if (digest) digest->add(content);
        if (options.outputPath.empty())
            receivedBody = std::move(content);
        else
            storeChunk(content);
        end({});
    } catch (const std::exception& failure) {
        end(failure.what());
    }
}

void WebRequest::RequestAndResponse::prepare(CURL* curl) {
    HttpThread::getInstance().shareCookies(curl);

    // Without this empty header, libcurl asks the server whether it accepts a large form, and waits a second
    // if the server doesn't reply.
    headers = curl_slist_append(headers, "Expect:");
    if (method == Method::postMultipart) {
        form = curl_mime_init(curl);
        for (const FormPart& part : parts) {
            curl_mimepart* const section = curl_mime_addpart(form);
            curl_mime_name(section, part.name.c_str());
            curl_mime_data(section, part.content.data(), part.content.size());
            if (!part.fileName.empty()) curl_mime_filename(section, part.fileName.c_str());
            if (!part.contentType.empty()) curl_mime_type(section, part.contentType.c_str());
        }
        curl_easy_setopt(curl, CURLOPT_MIMEPOST, form);
    } else if (method != Method::get) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(requestBody.size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, requestBody.data());
    }
    if (method == Method::put) {
        curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, "PUT");
        headers = curl_slist_append(headers, "Content-Type:");
    }
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);

    const curl_xferinfo_callback progressCallback = [](void* exchange, curl_off_t totalBytes,
                                                       curl_off_t receivedBytes, curl_off_t, curl_off_t) {
        return static_cast<RequestAndResponse*>(exchange)->reportProgress(static_cast<double>(totalBytes),
                                                                          static_cast<double>(receivedBytes));
    };
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, progressCallback);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, this);
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
}

int WebRequest::RequestAndResponse::reportProgress(double totalBytes, double receivedBytes) {
    // If the server doesn't send the length, the callers must still see that bytes arrive.
    const double expectedBytes = totalBytes > 0 ? totalBytes : receivedBytes + 1'000'000;
    progress = static_cast<float>(receivedBytes / expectedBytes);
    const SteadyClock::duration abandonTime = abandonedAt;
    return SteadyClock::now().time_since_epoch() - abandonedRequestTimeout > abandonTime;
}

bool WebRequest::RequestAndResponse::receive(std::string_view chunk) {
    if (digest) digest->add(chunk);
    storeChunk(chunk);
    return true;
}

void WebRequest::RequestAndResponse::storeChunk(std::string_view chunk) {
    // If the server answers with an error page, that isn't written to the file.
    const bool writesToFile = !options.outputPath.empty() && status() < 400;
    if (writesToFile && !temporaryFile) temporaryFile.emplace(options.outputPath);
    const std::uint64_t length =
        (writesToFile ? temporaryFile->length() : receivedBody.size()) + chunk.size();
    const std::int64_t maxLength =
        options.maxBytes.value_or(writesToFile ? std::numeric_limits<std::int64_t>::max() : 1 << 29);
    if (std::cmp_greater(length, maxLength)) throw Error("the answer is longer than {} bytes", maxLength);
    if (writesToFile)
        temporaryFile->write(chunk);
    else
        receivedBody += chunk;
}

void WebRequest::RequestAndResponse::end(const std::string& errorMessage) {
    std::string finalError = errorMessage;
    const int finalStatus = status();
    if (finalError.empty() && finalStatus >= 400)
        finalError = fmt::format("the server answered with {}", finalStatus);
    if (finalError.empty() && !options.outputPath.empty()) {
        try {
            if (!temporaryFile)
                temporaryFile.emplace(options.outputPath);  // an empty answer becomes an empty file
            temporaryFile->complete();
        } catch (const std::exception& failure) {
            finalError = failure.what();
        }
    }
    temporaryFile.reset();

    mainThread::post([self = shared_from_this(), finalError, finalStatus] {
        if (self->isDone) return;
        if (self->digest) self->md5 = toHex(self->digest->finish());
        self->httpStatus = finalStatus;
        self->bytes = std::move(self->receivedBody);
        self->finish(finalError);
    });
}

std::shared_ptr<WebRequest> WebRequest::get(std::string address, WebRequestOptions options) {
    return make<WebRequest>(std::make_shared<RequestAndResponse>(RequestAndResponse::Method::get,
                                                                 std::move(address), std::move(options)));
}

std::shared_ptr<WebRequest> WebRequest::post(std::string address, const FormFields& fields,
                                             WebRequestOptions options) {
    const auto exchange = std::make_shared<RequestAndResponse>(RequestAndResponse::Method::post,
                                                               std::move(address), std::move(options));
    exchange->requestBody = urlEncodedForm(fields);
    return make<WebRequest>(exchange);
}

std::shared_ptr<WebRequest> WebRequest::postMultipart(std::string address, std::vector<FormPart> parts,
                                                      WebRequestOptions options) {
    const auto exchange = std::make_shared<RequestAndResponse>(RequestAndResponse::Method::postMultipart,
                                                               std::move(address), std::move(options));
    exchange->parts = std::move(parts);
    return make<WebRequest>(exchange);
}

std::shared_ptr<WebRequest> WebRequest::put(std::string address, std::string bytes,
                                            WebRequestOptions options) {
    const auto exchange = std::make_shared<RequestAndResponse>(RequestAndResponse::Method::put,
                                                               std::move(address), std::move(options));
    exchange->requestBody = std::move(bytes);
    return make<WebRequest>(exchange);
}

void WebRequest::clearCookies() {
    HttpThread::getInstance().clearCookies();
}

WebRequest::WebRequest(std::shared_ptr<RequestAndResponse> newExchange) : exchange(std::move(newExchange)) {
    exchange->send();
}

WebRequest::~WebRequest() {
    exchange->abandonedAt = SteadyClock::now().time_since_epoch();
}

bool WebRequest::isDone() const {
    exchange->checkTimeLimit();
    return exchange->isDone;
}

float WebRequest::progress() const {
    return exchange->isDone && exchange->error.empty() ? 1 : exchange->progress.load();
}

const std::string& WebRequest::address() const {
    return exchange->address;
}

const std::string& WebRequest::error() const {
    exchange->checkTimeLimit();
    return exchange->error;
}

int WebRequest::status() const {
    return exchange->httpStatus;
}

const std::string& WebRequest::bytes() const {
    return exchange->bytes;
}

std::string WebRequest::takeBytes() {
    return std::exchange(exchange->bytes, {});
}

std::string WebRequest::text() const {
    return fromUtf8(exchange->bytes);
}

const std::string& WebRequest::md5() const {
    return exchange->md5;
}

void WebRequest::dispose() {
    exchange->stop("the request was disposed of");
    exchange->bytes = {};
}

}  // namespace engine
