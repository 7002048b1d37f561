#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// Caches composed texts, like the paths of resources. The first text under a key stays, even if later calls
/// pass other parts, unless resetString() replaces it. Main thread only.
class StringCache : public engine::Permanent {
public:
    /// How a text is made from its parts: the values of `linkType`. Any other value works like LINK_STR_NONE.
    static constexpr std::int32_t LINK_STR_Profile = 1;  ///< all parts joined
    static constexpr std::int32_t LINK_STR_Format = 2;   ///< the first part; the others fill its placeholders
    static constexpr std::int32_t LINK_STR_NONE = 3;     ///< only the first part
    static constexpr std::int32_t LINK_AUDIO_URL = 4;    ///< the path of a sound
    static constexpr std::int32_t LINK_IMG_URL = 5;      ///< the path of a picture

    // Values for the parameter `type` of getCacheString().
    static constexpr std::int32_t PET_SKILL = 1;
    static constexpr std::int32_t FAQI_SKILL = 2;
    static constexpr std::int32_t PLAYER_HEAD = 3;
    static constexpr std::int32_t VIP = 4;
    static constexpr std::int32_t EXP = 5;
    static constexpr std::int32_t EQU_SRC = 6;
    static constexpr std::int32_t EQU_MODEL = 7;
    static constexpr std::int32_t TARGET_BLOOD = 8;
    static constexpr std::int32_t SOUND_LEN = 9;
    static constexpr std::int32_t EXP_VIP_NUM = 10;
    static constexpr std::int32_t ADD_TO_NUM = 100;

    static StringCache& getInstance();

    static std::string linkStr(std::int32_t linkType, const std::vector<std::string>& parts);

    // The returned references stay valid until the process ends.
    const std::string& getCacheString(std::int32_t type, std::int32_t subType, std::int32_t linkType,
                                      const std::vector<std::string>& parts);
    const std::string& getCacheString(const std::string& key, std::int32_t linkType,
                                      const std::vector<std::string>& parts);
    const std::string& getCacheString(const std::string& key, const std::string& sub_key,
                                      std::int32_t linkType, const std::vector<std::string>& parts);
    const std::string& getNumStr(std::int32_t num);

    /// Replaces a cached text. Does nothing if no text is cached under these keys.
    void resetString(const std::string& key, const std::string& sub_key, const std::string& newText);
    bool checkInDstr(const std::string& key, const std::string& sub_key) const;

private:
    StringCache() = default;

    std::unordered_map<std::string, std::string> strTodic;
    std::unordered_map<std::string, std::unordered_map<std::string, std::string>> dStrTodic;
    std::unordered_map<std::int32_t, std::string> intTodic;  ///< the key is type * 1000 + subType
    std::unordered_map<std::int32_t, std::string> numStrDic;
};

}  // namespace client
