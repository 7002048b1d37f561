#include "engine/render/volume/VolumeProfile.h"

#include "engine/assets/AssetKind.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/render/ShaderValues.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace engine {
namespace {

struct EffectValue {
    std::string_view name;
    Vector4 defaultValue;
};
struct EffectDefaults {
    std::string_view name;
    std::array<EffectValue, 4> values;
};

/// The names and default values of all effects, in the order of VolumeEffect::Kind.
const std::array<EffectDefaults, 4> effectDefaults{{
    {"bloom", {{{"intensity", Vector4(0)}}}},
    {"vignette",
     {{{"centre", Vector4(0.5f, 0.5f, 0, 0)},
       {"colour", Vector4(0, 0, 0, 1)},
       {"intensity", Vector4(0)},
       {"smoothness", Vector4(0.2f)}}}},
    {"blur",
     {{{"GrabWidth", Vector4(2)},
       {"GrabHeight", Vector4(2)},
       {"Size", Vector4(1)},
       {"enableEffect", Vector4(0)}}}},
    {"depthOfField", {{{"start", Vector4(10)}, {"end", Vector4(30)}}}},
}};

const EffectDefaults& defaultsOf(const VolumeEffect& effect) {
    return effectDefaults[static_cast<std::size_t>(effect.kind)];
}

std::optional<std::size_t> valueIndexOf(const VolumeEffect& effect, std::string_view name) {
    const auto& values = defaultsOf(effect).values;
    const auto found = std::ranges::find(values, name, &EffectValue::name);
    if (name.empty() || found == values.end()) return {};
    return found - values.begin();
}

/// Reads a number, a boolean, a position or a colour.
Vector4 effectValueFrom(const Json& content) {
    if (content.isBoolean()) return Vector4(content.toBoolean() ? 1 : 0, 0, 0, 0);
    if (content.isNumber()) return Vector4(content.toFloat(), 0, 0, 0);
    if (content.list().size() < 2 || content.list().size() > 4)
        throw FormatError("{} is no value of an effect", content.write());
    return Vector4(content[0].toFloat(), content[1].toFloat(), content[2].toFloat(), content[3].toFloat(1));
}

/// If an effect or a value has a mistake, the mistake is logged, and the effect or value is left out.
std::unique_ptr<Asset> readVolumeProfile(AssetKind::Source source) {
    auto profile = std::make_unique<VolumeProfile>(source.name);
    const Json content = Json::read(source.bytes);
    for (const Json& entry : content["effects"].list()) {
        const auto kind = std::ranges::find(effectDefaults, entry["kind"].toText(), &EffectDefaults::name);
        if (kind == effectDefaults.end()) {
            log::error("volume '{}': there is no effect \"{}\"", source.name, entry["kind"].toText());
            continue;
        }
        VolumeEffect& effect = profile->add(static_cast<VolumeEffect::Kind>(kind - effectDefaults.begin()));
        for (const auto& [name, value] : entry.members()) try {
                if (name == "active")
                    effect.isActive = value.toBoolean(true);
                else if (name != "kind" && !effect.set(name, effectValueFrom(value)))
                    throw FormatError("it has no such value");
            } catch (const Error& error) {
                log::error("volume '{}': {}: {}: {}", source.name, kind->name, name, error.what());
            }
    }
    return profile;
}

}  // namespace

bool VolumeEffect::set(std::string_view name, const Vector4& value) {
    const auto valueIndex = valueIndexOf(*this, name);
    if (!valueIndex) return false;
    values[*valueIndex] = value;
    assignedValuesMask |= static_cast<std::uint8_t>(1u << *valueIndex);
    return true;
}

bool VolumeEffect::set(std::string_view name, const Colour& colour) {
    return set(name, toVector(colour));
}

bool VolumeEffect::isSet(std::string_view name) const {
    const auto valueIndex = valueIndexOf(*this, name);
    return valueIndex && assignedValuesMask >> *valueIndex & 1;
}

void VolumeEffect::overrideWith(const VolumeEffect& other) {
    for (std::size_t i = 0; i < values.size(); ++i)
        if (other.assignedValuesMask >> i & 1) values[i] = other.values[i];
    assignedValuesMask |= other.assignedValuesMask;
}

Vector4 VolumeEffect::vector(std::string_view name) const {
    const auto valueIndex = valueIndexOf(*this, name);
    if (!valueIndex) return Vector4(0);
    return assignedValuesMask >> *valueIndex & 1 ? values[*valueIndex]
                                                 : defaultsOf(*this).values[*valueIndex].defaultValue;
}

Colour VolumeEffect::colour(std::string_view name) const {
    return toColour(vector(name));
}

VolumeEffect& VolumeProfile::add(VolumeEffect::Kind kind) {
    return *ownEffects.emplace_back(std::make_unique<VolumeEffect>(kind));
}

Handle<VolumeEffect> VolumeProfile::find(VolumeEffect::Kind kind) const {
    const auto found =
        std::ranges::find_if(ownEffects, [&](const auto& effect) { return effect->kind == kind; });
    return found == ownEffects.end() ? nullptr : found->get();
}

void registerVolumeAssetKind() {
    AssetKind::add({.name = "volumeProfile", .fileExtensions = ".volume.json", .read = &readVolumeProfile});
}

}  // namespace engine
