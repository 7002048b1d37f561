#include "engine/core/ContentValue.h"

#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/math/Colour.h"
#include "engine/math/Curve.h"
#include "engine/math/Rotation.h"

#include <utility>
#include <vector>

namespace engine {
namespace {

[[noreturn]] void throwWrongType(const char* expectedType, const Json& actualValue) {
    throw ArgumentError("{} is no {}", actualValue.write(), expectedType);
}

double requireNumber(const Json& json) {
    if (!json.isNumber()) throwWrongType("number", json);
    return json.toDouble();
}

std::vector<float> requireNumbers(const ContentValue& content, std::size_t minCount, std::size_t maxCount) {
    if (content.size() < minCount || content.size() > maxCount)
        throwWrongType("list of that many numbers", content.json());
    std::vector<float> result;
    for (const Json& entry : content.json().list())
        result.push_back(static_cast<float>(requireNumber(entry)));
    return result;
}

}  // namespace

std::size_t ContentValue::size() const {
    if (!jsonValue.isList()) throwWrongType("list", jsonValue);
    return jsonValue.list().size();
}

ContentValue ContentValue::at(std::size_t index) const {
    if (index >= size()) throw ArgumentError("there is no entry {} in a list of {}", index, size());
    return withJson(jsonValue[index]);
}

Tracked* ContentValue::referencedObject(ReferenceResolver::Filter filter) const {
    if (jsonValue.isNull()) return nullptr;
    if (!jsonValue.isText()) throwWrongType("reference", jsonValue);
    Tracked* found = references.find(jsonValue.toText(), filter);
    if (!found) throw ArgumentError("there is nothing of the right kind called {}", jsonValue.write());
    return found;
}

void readContent(const ContentValue& content, bool& value) {
    if (!content.json().isBoolean()) throwWrongType("boolean", content.json());
    value = content.json().toBoolean();
}

void readContent(const ContentValue& content, std::int32_t& value) {
    if (!content.json().isNumber()) throwWrongType("number", content.json());
    value = content.json().toInt32();
}

void readContent(const ContentValue& content, float& value) {
    value = static_cast<float>(requireNumber(content.json()));
}

void readContent(const ContentValue& content, std::string& value) {
    if (!content.json().isText()) throwWrongType("text", content.json());
    value = content.json().toText();
}

void readContent(const ContentValue& content, Vector2& value) {
    const auto list = requireNumbers(content, 2, 2);
    value = {list[0], list[1]};
}

void readContent(const ContentValue& content, Vector3& value) {
    const auto list = requireNumbers(content, 3, 3);
    value = {list[0], list[1], list[2]};
}

void readContent(const ContentValue& content, Vector4& value) {
    const auto list = requireNumbers(content, 4, 4);
    value = {list[0], list[1], list[2], list[3]};
}

void readContent(const ContentValue& content, Rotation& value) {
    const auto list = requireNumbers(content, 3, 4);
    value = list.size() == 3 ? Rotation::fromEuler({list[0], list[1], list[2]})
                             : Rotation{list[0], list[1], list[2], list[3]};
}

void readContent(const ContentValue& content, Colour& value) {
    const auto list = requireNumbers(content, 3, 4);
    value = {list[0], list[1], list[2], list.size() == 4 ? list[3] : 1};
}

void readContent(const ContentValue& content, Curve& value) {
    std::vector<Curve::Key> keys;
    for (std::size_t i = 0; i < content.size(); ++i) {
        const auto key = requireNumbers(content.at(i), 4, 4);
        keys.push_back({key[0], key[1], key[2], key[3]});
    }
    value = Curve(std::move(keys));
}

}  // namespace engine
