#include "tools/figure/Figure.h"

#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "tools/figure/WordReader.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <numbers>
#include <string_view>
#include <utility>

using engine::Colour;
using engine::FormatError;
using engine::Vector3;

namespace {

class FigureReader {
public:
    void read(const std::string& file) {
        int lineNumber = 0;
        const std::string text = engine::files::readText(file);
        for (const std::string_view line : engine::text::split(text, "\n")) {
            ++lineNumber;
            try {
                if (WordReader words(line); !words.isEmpty())
                    line.starts_with(' ') || line.starts_with('\t') ? readIndentedLine(words)
                                                                    : readLine(words, file);
            } catch (const engine::Error& error) {
                throw FormatError("{}:{}: {}", file, lineNumber, error.what());
            }
        }
    }

    /// Copies the poses into the actions only at the end of the text, because a pose may also be changed
    /// below the actions that use it.
    Figure takeFigure() {
        for (Action& action : figure.actions)
            for (Action::Keyframe& keyframe : action.keyframes) keyframe.pose = poses[keyframe.poseName];
        return std::move(figure);
    }

private:
    Figure figure;
    enum class Section { nothing, bodyPart, pose, action } section = Section::nothing;

    void readLine(WordReader& words, const std::string& file) {
        section = Section::nothing;
        const std::string_view keyword = words.next();
        if (keyword == "include") {
            read((std::filesystem::path(file).parent_path() / words.next()).string());
        } else if (keyword == "colour") {
            const std::string name(words.next());
            colours[name] = words.nextColour();
        } else if (keyword == "bone") {
            const std::string name(words.next()), parentName(words.isEmpty() ? "" : words.next());
            const Vector3 position = words.isEmpty() ? Vector3() : words.nextVector();
            const bool maySinkIntoGround = !words.isEmpty() && words.next() == "loose";
            forEachSide(name, [&](const Side& side) {
                addBone(side, name, parentName, position, maySinkIntoGround);
            });
        } else if (keyword == "move") {
            const std::string name(words.next());
            const Vector3 offset = words.nextVector();
            forEachSide(name, [&](const Side& side) {
                figure.bones[findBone(side, name)].position += side.mirrorPosition(offset);
            });
        } else if (keyword == "swing") {
            const std::string name(words.next());
            const float elasticity = words.nextNumber(), stiffness = words.nextNumber(),
                        radius = words.nextNumber();
            forEachSide(name, [&](const Side& side) {
                figure.swingingBones.push_back({findBone(side, name), elasticity, stiffness, radius});
            });
        } else if (keyword == "solid") {
            const std::string name(words.next());
            const Vector3 position = words.nextVector();
            const float radius = words.nextNumber(), height = words.nextNumber();
            forEachSide(name, [&](const Side& side) {
                figure.bones[findBone(side, name)].collider = {side.mirrorPosition(position), radius, height};
            });
        } else if (keyword == "limb") {
            section = Section::bodyPart;
            currentSideCount = static_cast<int>(words.nextNumber());
            currentColour = findColour(words.next());
            isNew = true;
        } else if (keyword == "ball") {
            readBall(words);
        } else if (keyword == "pose") {
            section = Section::pose;
            const std::string name(words.next());
            Pose pose;
            while (!words.isEmpty()) {
                const std::string_view word = words.next();
                if (word == "from")
                    pose = findPose(words.next());
                else if (word == "air")
                    pose.isInAir = true;
                else
                    throw FormatError("a pose takes \"from\" and \"air\", not \"{}\"", word);
            }
            currentPose = &(poses[name] = std::move(pose));
        } else if (keyword == "action") {
            section = Section::action;
            Action action;
            action.number = static_cast<int>(words.nextNumber());
            action.name = words.next();
            const std::string_view end = words.isEmpty() ? "" : words.next();
            action.end = end == "loop"   ? Action::End::loops
                         : end == "stay" ? Action::End::keepsLastPose
                                         : Action::End::returnsToFirstAction;
            std::erase_if(figure.actions,
                          [&](const Action& oldAction) { return oldAction.number == action.number; });
            figure.actions.push_back(std::move(action));
        } else if (keyword == "flat") {
            figure.isTwoDimensional = true;
        } else {
            throw FormatError("unknown word \"{}\"", keyword);
        }
    }

    void readIndentedLine(WordReader& words) {
        if (section == Section::bodyPart) return readRing(words);
        if (section == Section::action) return readKeyframe(words);
        if (section != Section::pose)
            throw FormatError("there is no limb, pose or action above this indented line");
        const std::string name(words.next());
        const Vector3 degrees = words.nextVector();
        const Vector3 offset = words.isEmpty() ? Vector3() : words.nextVector();
        // Numbers for a left bone are always mirrored, even if the line names only this bone.
        const bool isLeftBone = name.ends_with('l') && hasBone(name.substr(0, name.size() - 1) + "r");
        const auto setBonePose = [&](const Side& side) {
            currentPose->bonePoses[findBone(side, name)] = {side.mirrorRotation(degrees),
                                                            side.mirrorPosition(offset)};
        };
        isLeftBone ? setBonePose(Side{-1}) : forEachSide(name, setBonePose);
    }

    void readKeyframe(WordReader& words) {
        Action& action = figure.actions.back();
        const float time = words.nextNumber();
        if (!action.keyframes.empty() && time <= action.keyframes.back().time)
            throw FormatError("the times of the action \"{}\" must grow", action.name);
        Action::Keyframe& keyframe = action.keyframes.emplace_back();
        keyframe.time = time;
        keyframe.poseName = words.next();
        findPose(keyframe.poseName);
        if (!words.isEmpty()) keyframe.event = words.next();
    }

    // A side of the body: 1 is the right one, -1 the left one.
    struct Side {
        float sign = 1;

        std::string boneName(std::string_view name) const {
            return name.ends_with('*') ? std::string(name.substr(0, name.size() - 1)) + (sign > 0 ? "r" : "l")
                                       : std::string(name);
        }
        Vector3 mirrorPosition(const Vector3& position) const {
            return {position.x * sign, position.y, position.z};
        }
        Vector3 mirrorRotation(const Vector3& degrees) const {
            return {degrees.x, degrees.y * sign, degrees.z * sign};
        }
    };
    template <class Function>
    static void forEachSide(std::string_view name, const Function& function) {
        function(Side{1});
        if (name.find('*') != name.npos) function(Side{-1});
    }

    void addBone(const Side& side, const std::string& name, const std::string& parentName,
                 const Vector3& position, bool maySinkIntoGround) {
        Bone newBone{side.boneName(name), std::nullopt, side.mirrorPosition(position), maySinkIntoGround};
        if (!parentName.empty() && parentName != "-") {
            newBone.parent = findBone(side, parentName);
            newBone.maySinkIntoGround = maySinkIntoGround || figure.bones[*newBone.parent].maySinkIntoGround;
        }
        if (hasBone(newBone.name)) throw FormatError("there are two bones \"{}\"", newBone.name);
        figure.bones.push_back(std::move(newBone));
    }

    bool hasBone(std::string_view name) const {
        return std::ranges::find(figure.bones, name, &Bone::name) != figure.bones.end();
    }
    /// Finds the bone that a name means on one side of the body: "arm*" is "armr" or "arml". If there is only
    /// one bone "head", "head*" is this bone on both sides, so that one line can add both eyes to the head.
    std::size_t findBone(const Side& side, std::string_view name) const {
        for (const std::string& candidateName :
             {side.boneName(name), std::string(name.substr(0, name.find('*')))}) {
            const auto found = std::ranges::find(figure.bones, candidateName, &Bone::name);
            if (found != figure.bones.end()) return static_cast<std::size_t>(found - figure.bones.begin());
        }
        throw FormatError("there is no bone \"{}\"", name);
    }

    void readRing(WordReader& words) {
        const std::string names(words.next());
        const Vector3 position = words.nextVector();
        const float width = words.nextNumber(), depth = words.nextNumber();
        if (!words.isEmpty()) currentColour = findColour(words.next());
        const std::size_t plus = names.find('+');
        const std::string firstBoneName = names.substr(0, plus);
        const std::string secondBoneName = plus == names.npos ? firstBoneName : names.substr(plus + 1);

        if (std::exchange(isNew, false)) {
            currentBodyPart = figure.bodyParts.size();
            forEachSide(names, [&](const Side&) { figure.bodyParts.push_back({currentSideCount, {}}); });
        }
        std::size_t bodyPartIndex = currentBodyPart;
        // If the limb exists on both sides of the body, both copies get this ring of points, even if the
        // ring's bone is in the middle of the body.
        for (const float sign : {1.0f, -1.0f}) {
            if (bodyPartIndex == figure.bodyParts.size()) break;
            const Side side{sign};
            const std::size_t boneIndex = findBone(side, firstBoneName);
            figure.bodyParts[bodyPartIndex++].rings.push_back(
                {boneIndex, findBone(side, secondBoneName),
                 figure.restingPosition(boneIndex) + side.mirrorPosition(position), width, depth,
                 currentColour});
        }
    }

    void readBall(WordReader& words) {
        const int sideCount = static_cast<int>(words.nextNumber());
        const Colour ballColour = findColour(words.next());
        const std::string name(words.next());
        const Vector3 position = words.nextVector(), size = words.nextVector();
        const int rows = std::max(sideCount / 2, 2);
        forEachSide(name, [&](const Side& side) {
            BodyPart bodyPart{sideCount, {}};
            const std::size_t boneIndex = findBone(side, name);
            const Vector3 centre = figure.restingPosition(boneIndex) + side.mirrorPosition(position);
            for (int i = 0; i <= rows; ++i) {
                const float angle =
                    std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(rows);
                const float ringScale = std::max(std::sin(angle), 0.01f);
                bodyPart.rings.push_back({boneIndex, boneIndex,
                                          centre - Vector3(0, std::cos(angle) * size.y, 0),
                                          size.x * ringScale, size.z * ringScale, ballColour});
            }
            figure.bodyParts.push_back(std::move(bodyPart));
        });
    }

    const Pose& findPose(std::string_view name) const {
        const auto found = poses.find(std::string(name));
        if (found == poses.end()) throw FormatError("there is no pose \"{}\"", name);
        return found->second;
    }

    Colour findColour(std::string_view name) const {
        const auto found = colours.find(std::string(name));
        if (found == colours.end()) throw FormatError("there is no colour \"{}\"", name);
        return found->second;
    }

    std::map<std::string, Colour> colours;
    std::map<std::string, Pose> poses;
    Pose* currentPose = nullptr;

    int currentSideCount = 6;
    Colour currentColour;
    bool isNew = false;
    std::size_t currentBodyPart = 0;
};

}  // namespace

Figure Figure::read(const std::string& file) {
    FigureReader reader;
    reader.read(file);
    Figure figure = reader.takeFigure();
    if (figure.bones.empty()) throw FormatError("{} has no bones", file);
    for (const BodyPart& bodyPart : figure.bodyParts)
        if (bodyPart.rings.size() < 2 || bodyPart.sideCount < 3)
            throw FormatError("{}: a limb needs at least three sides and two rings", file);
    for (const Action& action : figure.actions)
        if (action.keyframes.size() < 2)
            throw FormatError("{}: the action \"{}\" needs at least two moments", file, action.name);
    return figure;
}

Vector3 Figure::restingPosition(std::size_t bone) const {
    const Bone& currentBone = bones[bone];
    return currentBone.parent ? restingPosition(*currentBone.parent) + currentBone.position
                              : currentBone.position;
}
