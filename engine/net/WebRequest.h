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

struct WebOptions {
    /// Seconds of real time until the request fails; 0 for no limit.
    double timeLimit = 0;
    /// Writes the answer here instead of keeping it in memory. The file appears when it is complete; a failed
    /// request leaves the old one.
    std::string intoFile = {};
    /// The request fails if the answer is longer than this, so that a server can't fill the memory or the
    /// disk. Without a value, the limit is 512 MiB, or none if the answer goes into a file.
    std::optional<std::int64_t> mostBytes = {};
    bool wantsMd5 = false;  ///< see WebRequest::md5()
};

/// Names and values of a form, sent in this order.
using FormFields = std::vector<std::pair<std::string, std::string>>;

/// A text as a part of an address or a form: "a b|c" becomes "a%20b%7Cc".
std::string urlEncoded(std::string_view text);

/// One section of a multipart form: a text field, or a file when it has a file name.
struct FormPart {
    std::string name;
    std::string content;
    std::string fileName = {};
    std::string contentType = {};
};

/// A request to a web server, or for a local file. It is sent at once and needs no thread of its own; the
/// answer is there from the beginning of a later frame on:
///
///     auto request = WebRequest::get(address, {.timeLimit = 6});
///     co_await request;  // or ask isDone() once a frame
///     if (request->error().empty()) use(request->text());
///
/// An address is http://, https:// (the certificate is checked), file:// and a full path, a plain path, or
/// jar:file://PACKAGE!/assets/MEMBER. File names are taken literally, "%20" and "?" included.
///
/// When the last pointer is dropped, the request still reaches the server, but its answer is ignored.
/// dispose() cancels the request. Main thread only.
class WebRequest : public Shared {
public:
    static std::shared_ptr<WebRequest> get(std::string address, WebOptions options = {});
    /// URL-encoded, as a web page sends a form.
    static std::shared_ptr<WebRequest> post(std::string address, const FormFields& fields,
                                            WebOptions options = {});
    /// For forms with files.
    static std::shared_ptr<WebRequest> postMultipart(std::string address, std::vector<FormPart> parts,
                                                     WebOptions options = {});
    /// The bytes as they are, without a content type.
    static std::shared_ptr<WebRequest> put(std::string address, std::string bytes, WebOptions options = {});

    /// Cookies are kept from one request to the next until this is called, or the process ends.
    static void forgetCookies();

    /// Answered, failed or disposed of.
    bool isDone() const;
    /// 0 to 1. Stays 0 while the server hasn't told the length.
    float progress() const;
    const std::string& address() const;

    /// Empty when all went well so far. A status of 400 or above is an error, too.
    const std::string& error() const;
    /// The server's status; 0 for files and while there is no answer.
    int status() const;

    /// The answer as the server sent it, never unpacked; with an error status, the page that came with it.
    const std::string& bytes() const;
    /// Moves the bytes out of the request, without a copy.
    std::string takeBytes();
    /// The bytes read as UTF-8; a leading U+FEFF stays.
    std::string text() const;

    /// The MD5 digest of the answer in hexadecimal digits, if the options ask for it. It is computed while
    /// the answer arrives, so this call takes no time.
    const std::string& md5() const;

    /// Cancels the request. It then counts as done, with an error.
    void dispose();

private:
    struct Exchange;  // the part of it that other threads work on

public:
    explicit WebRequest(std::shared_ptr<Exchange> exchange);
    ~WebRequest() override;

private:
    std::shared_ptr<Exchange> exchange;
};

}  // namespace engine
