#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

struct WebRequestOptions {
    /// Seconds of real time until the request fails; 0 for no limit.
    double timeLimit = 0;
    /// If set, the answer is written to this file instead of being kept in memory. The file appears when it
    /// is complete. If the request fails, an older file with this name stays.
    std::string outputPath = {};
    /// The request fails if a server's answer is longer than this, so that it can't fill the memory or the
    /// disk. Without a value, the limit is 512 MiB, or none if the answer goes into a file.
    std::optional<std::int64_t> maxBytes = {};
    bool needsMd5 = false;
};

/// Names and values of a form, sent in this order.
using FormFields = std::vector<std::pair<std::string, std::string>>;

/// Encodes a text as a part of an address or a form: "a b|c" becomes "a%20b%7Cc".
std::string urlEncoded(std::string_view text);

/// One section of a multipart form: a text field, or a file when it has a file name.
struct FormPart {
    std::string name;
    std::string content;
    std::string fileName = {};
    std::string contentType = {};
};

/// A request to a web server, or for a local file. It is sent at once and needs no thread of its own. The
/// answer can be read from the beginning of a later frame on:
///
///     auto request = WebRequest::get(address, {.timeLimit = 6});
///     co_await request;  // or call isDone() once a frame
///     if (request->error().empty()) use(request->text());
///
/// An address is http://, https:// (the certificate is checked), file:// and a full path, a plain path, or
/// jar:file://PACKAGE!/assets/MEMBER. File names are taken literally, "%20" and "?" included.
///
/// When the last pointer to a request is destroyed, the request goes on for up to a minute: it still reaches
/// the server, and may still write its file. dispose() cancels the request. Main thread only.
class WebRequest : public Shared {
public:
    static std::shared_ptr<WebRequest> get(std::string address, WebRequestOptions options = {});
    /// Sends a form, URL-encoded like the form of a web page.
    static std::shared_ptr<WebRequest> post(std::string address, const FormFields& fields,
                                            WebRequestOptions options = {});
    /// Sends a form that may contain files.
    static std::shared_ptr<WebRequest> postMultipart(std::string address, std::vector<FormPart> parts,
                                                     WebRequestOptions options = {});
    /// Sends the bytes as they are, without a content type.
    static std::shared_ptr<WebRequest> put(std::string address, std::string bytes,
                                           WebRequestOptions options = {});

    /// Deletes all cookies. Each request sends those that earlier ones have received.
    static void clearCookies();

    /// True after the request was answered, has failed or was disposed of.
    bool isDone() const;
    /// How much of the answer has arrived, from 0 to 1. Only a guess if the server doesn't send the length,
    /// but it grows with each byte.
    float progress() const;
    const std::string& address() const;

    /// The error message; empty if all went well so far. A status of 400 or above is an error, too.
    const std::string& error() const;
    /// The HTTP status; 0 for local files, and before the answer has arrived.
    int status() const;

    /// The answer as the server sent it, not decompressed. With an error status, this is the server's error
    /// page.
    const std::string& bytes() const;
    /// Moves the bytes out of the request, without a copy.
    std::string takeBytes();
    /// The answer as text in UTF-8. If it begins with a byte order mark (U+FEFF), that stays.
    std::string text() const;

    /// The MD5 digest of the answer in hexadecimal digits, if the options request it. It is computed while
    /// the answer arrives, so this call takes no time.
    const std::string& md5() const;

    /// Cancels the request. It then counts as done, with an error. If it was done already, this only frees
    /// its bytes.
    void dispose();

private:
    struct RequestAndResponse;

public:
    explicit WebRequest(std::shared_ptr<RequestAndResponse> newExchange);
    ~WebRequest() override;

private:
    std::shared_ptr<RequestAndResponse> exchange;
};

}  // namespace engine
