#include "standin/content/CentreServer.h"

#include <nlohmann/json.hpp>
#include <openssl/evp.h>
#include <zlib.h>

#include <algorithm>
#include <cctype>
#include <iomanip>
#include <iterator>
#include <memory>
#include <sstream>
#include <stdexcept>
#include <string_view>
#include <utility>

namespace standin {
namespace {

using nlohmann::json;

struct RequestError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// One kind of request, and whether its answer is encrypted.
struct RequestKind {
    std::string_view path;
    std::string_view function;  // the form's field "func"; several functions share a path
    std::string fields;         // the form's fields; check() explains the signs
    bool isEncrypted;
};

constexpr std::string_view paymentPath = "/single/charge/package/";  // followed by the package's number

// The fields that describe the player.
const std::string playerFields = "uid sdkUserId userId v package# pefix_ext ";

const RequestKind requestKinds[]{
    {"/single/login", "", playerFields + "ChannelSortId CurrSDKChannelSortId device mac", true},
    {"/single/recom", "", playerFields + "account", true},
    {"/single/state", "", playerFields + "server_flag account", false},
    {"/single/servers", "", playerFields, false},
    {"/connector/client", "notice", "package", false},
    {"/connector/client", "baseClientConfig", "package v", true},
    {"/connector/client", "roleCreateTime", "server role_id#", true},
    // The client also forwards reports that the phone's Java code has made. They always have the field
    // "location", but the other fields may be missing.
    {"/connector/client", "device",
     "location* ?package# ?channel ?account ?custom_device ?gpu ?mac ?sys_model ?sys_version ?#account_id# "
     "?server_flag ?server_id# ?package_name ?uuid ?extend_id ?android_id ?oa_id ?imei ?imsi ?AvailMemory#",
     true},
    {"/single/callback", "",
     "getOrderId# mac ext money% money_type# conf_id# gold_num# gold_name zoneId# role_id# role_level# "
     "server "
     "package account server_name imei",
     true},
};

using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

/// Encrypts or decrypts with AES-128-ECB.
std::string encryptOrDecrypt(const std::string& bytes, const std::string& key, bool encrypts) {
    const CipherContext context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    const auto raw = [](const std::string& text) {
        return reinterpret_cast<const unsigned char*>(text.data());
    };
    std::string result(bytes.size() + 32, '\0');
    auto* out = reinterpret_cast<unsigned char*>(result.data());
    int length = 0;
    int finalLength = 0;
    if (EVP_CipherInit_ex(context.get(), EVP_aes_128_ecb(), nullptr, raw(key), nullptr, encrypts) != 1 ||
        EVP_CipherUpdate(context.get(), out, &length, raw(bytes), static_cast<int>(bytes.size())) != 1 ||
        EVP_CipherFinal_ex(context.get(), out + length, &finalLength) != 1)
        throw RequestError("the token isn't enciphered under the key that it carries");
    result.resize(static_cast<std::size_t>(length + finalLength));
    return result;
}

std::string toBase64(const std::string& bytes) {
    std::string text(bytes.size() * 4 / 3 + 8, '\0');
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                                         reinterpret_cast<const unsigned char*>(bytes.data()),
                                                         static_cast<int>(bytes.size()))));
    return text;
}

std::string fromBase64(const std::string& text) {
    std::string bytes(text.size(), '\0');
    const int length =
        EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    if (text.empty() || length < 0) throw RequestError("the middle of the token is no Base64");
    const std::size_t padding = text.size() - text.find_last_not_of('=') - 1;
    bytes.resize(static_cast<std::size_t>(length) - padding);
    return bytes;
}

/// A token consists of the first eight characters of the key, the encrypted text, and the last eight
/// characters of the key.
std::string decryptToken(const std::string& token) {
    if (token.size() <= 16) throw RequestError("the token is too short");
    const std::string key = token.substr(0, 8) + token.substr(token.size() - 8);
    return encryptOrDecrypt(fromBase64(token.substr(8, token.size() - 16)), key, false);
}

std::string encryptToken(const std::string& text) {
    const std::string key = "centreserversKey";
    return key.substr(0, 8) + toBase64(encryptOrDecrypt(text, key, true)) + key.substr(8);
}

std::string gzip(const std::string& text) {
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = static_cast<uInt>(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

bool isIntegerText(const json& text) {
    return text.is_string() && !text.get<std::string>().empty() &&
           std::ranges::all_of(text.get<std::string>(),
                               [](unsigned char digit) { return std::isdigit(digit); });
}

/// Checks the fields of a form. A sign behind a field's name gives its type: "#" is an integer, "%" any
/// number, "*" an integer or a text of digits, and no sign a text or null. A field with "?" in front may be
/// missing.
void check(const json& form, const RequestKind& requestKind) {
    std::istringstream fields(requestKind.fields);
    for (std::string name; fields >> name;) {
        const bool mayBeMissing = name.starts_with('?');
        if (mayBeMissing) name.erase(0, 1);
        const char kind = name.back();
        const bool isNumber = kind == '#' || kind == '%' || kind == '*';
        if (isNumber) name.pop_back();
        const json value = form.value(name, json(json::value_t::discarded));
        if (value.is_discarded() && mayBeMissing) continue;
        if (value.is_discarded()) throw RequestError("the field \"" + name + "\" is missing");
        const bool fits = kind == '#'   ? value.is_number_integer()
                          : kind == '%' ? value.is_number()
                          : kind == '*' ? value.is_number_integer() || isIntegerText(value)
                                        : value.is_string() || value.is_null();
        if (!fits) throw RequestError("the field \"" + name + "\" is no " + (isNumber ? "number" : "text"));
    }
}

std::string md5(const std::string& text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    EVP_Digest(text.data(), text.size(), digest, &length, EVP_md5(), nullptr);
    std::ostringstream digits;
    for (unsigned int i = 0; i < length; ++i)
        digits << std::hex << std::setw(2) << std::setfill('0') << int{digest[i]};
    return digits.str();
}

/// Decodes a part of a URL: "%7C" is "|".
std::string decodeUrl(std::string_view encoded) {
    std::string text;
    for (std::size_t i = 0; i < encoded.size(); ++i) {
        const bool isEscaped = encoded[i] == '%' && i + 2 < encoded.size();
        text += isEscaped ? static_cast<char>(std::stoi(std::string(encoded.substr(i + 1, 2)), nullptr, 16))
                          : encoded[i];
        if (isEscaped) i += 2;
    }
    return text;
}

}  // namespace

CentreServer::CentreServer(const std::string& gateway, int port)
    : serverList(gateway), server(port, [this](const Request& request) { return answer(request); }) {}

Answer CentreServer::answer(const Request& request) {
    const std::lock_guard lock(mutex);
    try {
        if (request.path == "/v4/text/check") return {200, moderateText(request.form)};
        if (request.path.starts_with(paymentPath)) return {200, charge(request)};
        return answerFormRequest(request);
    } catch (const std::exception& error) {
        recordedClientErrors.push_back(request.path + ": " + error.what());
        return {400, error.what()};
    }
}

Answer CentreServer::answerFormRequest(const Request& request) {
    if (request.method != "POST") throw RequestError("only POST is served");
    const auto token = request.form.find("tokenstr");
    if (token == request.form.end()) throw RequestError("the form has no \"tokenstr\"");
    const std::string formText = decryptToken(token->second);
    recordedForms.push_back(formText);
    const json form = json::parse(formText, nullptr, false);
    if (!form.is_object()) throw RequestError("the token holds no JSON object");

    const auto gzipField = request.form.find("gzencode");
    const bool requestsGzip = gzipField != request.form.end() && gzipField->second == "1";
    const json gzipInToken = form.value("gzencode", json());
    if (requestsGzip != (gzipInToken == 1 || gzipInToken == "1"))
        throw RequestError("form and token differ in \"gzencode\"");

    const json name = form.value("func", json(""));
    const std::string function = name.is_string() ? name.get<std::string>() : "";
    const auto requestKind = std::ranges::find_if(requestKinds, [&](const RequestKind& kind) {
        return kind.path == request.path && kind.function == function;
    });
    if (requestKind == std::end(requestKinds))
        throw RequestError("there is no function \"" + function + "\" here");
    check(form, *requestKind);
    std::string body = answerBody(request.path, function, formText);
    if (requestKind->isEncrypted) body = encryptToken(body);
    // When the player buys something, the client doesn't unpack the server's answer.
    const bool mayUseGzip = request.path != "/single/callback";
    return {200, requestsGzip && mayUseGzip ? gzip(body) : body};
}

std::string CentreServer::answerBody(const std::string& path, const std::string& function,
                                     const std::string& formText) {
    if (path == "/single/callback") return createOrder(formText);
    if (path != "/connector/client") {
        for (const auto& answerPath : {path, std::string()})
            if (const auto customAnswer = answersByPath.find(answerPath); customAnswer != answersByPath.end())
                return customAnswer->second;
        return serverList.answer(path, formText);
    }
    if (function == "roleCreateTime") return R"({"create_time":1700000000})";
    if (function == "device") return R"({"code":1,"msg":""})";
    if (function == "baseClientConfig") return baseConfigAnswer;
    return noticeAnswer.empty() ? serverList.notice() : noticeAnswer;
}

std::string CentreServer::createOrder(const std::string& formText) {
    const json form = json::parse(formText);
    const auto field = [&](const char* name) { return form.at(name).get<std::string>(); };
    const std::string expectedExt = field("server") + "|" + field("package") + "|" + field("account") + "|" +
                                    std::to_string(form.at("role_id").get<std::int64_t>());
    if (!orderError.empty()) return json{{"error", orderError}}.dump();
    if (field("ext") != expectedExt) throw RequestError("the field \"ext\" isn't " + expectedExt);
    if (form.at("getOrderId") != 1) throw RequestError("the field \"getOrderId\" isn't 1");
    if (form.at("money") <= 0 || form.at("gold_num") <= 0) throw RequestError("an order for nothing");
    orders.push_back({field("package"), field("server")});
    return json{{"orderId", std::to_string(orders.size())}, {"error", ""}}.dump();
}

std::string CentreServer::charge(const Request& request) {
    const std::string queryPrefix = "extends=";
    if (request.method != "GET") throw RequestError("only GET is served");
    if (!request.query.starts_with(queryPrefix))
        throw RequestError("the query doesn't begin with \"extends\"");
    const std::string requestedOrder = decodeUrl(std::string_view(request.query).substr(queryPrefix.size()));
    for (std::size_t i = 0; i < orders.size(); ++i) {
        if (requestedOrder != std::to_string(i + 1) + "|" + orders[i].server) continue;
        if (request.path != std::string(paymentPath) + orders[i].package)
            throw RequestError("another package");
        if (std::exchange(orders[i].isPaid, true)) throw RequestError("the order is paid already");
        return R"({"code":1})";
    }
    throw RequestError("there is no order " + requestedOrder);
}

std::string CentreServer::moderateText(const std::map<std::string, std::string>& form) const {
    std::string signedText;
    for (const char* name : {"account", "businessId", "content", "dataId", "extLon1", "extLon2", "extStr1",
                             "extStr2", "ip", "nickname", "nonce", "secretId", "timestamp", "version"}) {
        const auto field = form.find(name);
        if (field == form.end()) throw RequestError("the field \"" + std::string(name) + "\" is missing");
        signedText += name + field->second;
    }
    const auto signature = form.find("signature");
    if (signature == form.end() || signature->second != md5(signedText + signingKey))
        throw RequestError("a wrong signature");
    if (form.size() != 15) throw RequestError("there are fields that nobody knows");
    if (form.at("version") != "v4") throw RequestError("another version");
    if (form.at("dataId") != md5(form.at("extLon1") + form.at("timestamp") + form.at("content")))
        throw RequestError("a wrong \"dataId\"");
    const int action = form.at("content").find("forbidden") == std::string::npos ? 0 : 2;
    return json{{"code", 200}, {"msg", "ok"}, {"result", {{"antispam", {{"action", action}}}}}}.dump();
}

void CentreServer::refuseOrders(const std::string& reason) {
    const std::lock_guard lock(mutex);
    orderError = reason;
}

void CentreServer::moderationKey(const std::string& key) {
    const std::lock_guard lock(mutex);
    signingKey = key;
}

std::vector<std::string> CentreServer::clientErrors() const {
    const std::lock_guard lock(mutex);
    return recordedClientErrors;
}

std::vector<std::string> CentreServer::receivedForms() const {
    const std::lock_guard lock(mutex);
    return recordedForms;
}

void CentreServer::readServersFrom(const std::string& serversFile, const std::string& playersFile) {
    const std::lock_guard lock(mutex);
    serverList.readFrom(serversFile, playersFile);
}

void CentreServer::serverAnswer(const std::string& json, const std::string& path) {
    const std::lock_guard lock(mutex);
    answersByPath[path] = json;
}

void CentreServer::baseConfig(const std::string& json) {
    const std::lock_guard lock(mutex);
    baseConfigAnswer = json;
}

void CentreServer::notice(const std::string& text) {
    const std::lock_guard lock(mutex);
    noticeAnswer = text.empty() ? "\"\"" : text;
}

}  // namespace standin
