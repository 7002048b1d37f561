#include "tools/figure/Figure.h"

#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "tools/figure/Words.h"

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
        int number = 0;
        const std::string text = engine::files::readText(file);
        for (const std::string_view line : engine::text::split(text, "\n")) {
            ++number;
            try {
                if (Words words(line); !words.isEmpty())
                    line.starts_with(' ') || line.starts_with('\t') ? readIndentedLine(words)
                                                                    : readLine(words, file);
            } catch (const engine::Error& error) {
                throw FormatError("{}:{}: {}", file, number, error.what());
            }
        }
    }

    /// Copies the poses into the actions only at the end of the text, because a pose may also be changed
    /// below the actions that use it.
    Figure finished() {
        for (Action& action : figure.actions)
            for (Action::Keyframe& moment : action.moments) moment.pose = poses[moment.poseName];
        return std::move(figure);
    }

private:
    Figure figure;
    enum class In { nothing, bodyPart, pose, action } in = In::nothing;

    void readLine(Words& words, const std::string& file) {
        in = In::nothing;
        const std::string_view what = words.next();
        if (what == "include") {
            read((std::filesystem::path(file).parent_path() / words.next()).string());
        } else if (what == "colour") {
            const std::string name(words.next());
            colours[name] = words.colour();
        } else if (what == "bone") {
            const std::string name(words.next()), above(words.isEmpty() ? "" : words.next());
            const Vector3 place = words.isEmpty() ? Vector3() : words.vector();
            const bool maySinkIntoGround = !words.isEmpty() && words.next() == "loose";
            forEachSide(name,
                        [&](const Side& side) { addBone(side, name, above, place, maySinkIntoGround); });
        } else if (what == "move") {
            const std::string name(words.next());
            const Vector3 offset = words.vector();
            forEachSide(
                name, [&](const Side& side) { figure.bones[bone(side, name)].place += side.placed(offset); });
        } else if (what == "swing") {
            const std::string name(words.next());
            const float elasticity = words.number(), stiffness = words.number(), radius = words.number();
            forEachSide(name, [&](const Side& side) {
                figure.swings.push_back({bone(side, name), elasticity, stiffness, radius});
            });
        } else if (what == "solid") {
            const std::string name(words.next());
            const Vector3 place = words.vector();
            const float radius = words.number(), height = words.number();
            forEachSide(name, [&](const Side& side) {
                figure.bones[bone(side, name)].solid = {side.placed(place), radius, height};
            });
        } else if (what == "limb") {
            in = In::bodyPart;
            sides = static_cast<int>(words.number());
            colour = named(words.next());
            isNew = true;
        } else if (what == "ball") {
            readBall(words);
        } else if (what == "pose") {
            in = In::pose;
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
            current = &(poses[name] = std::move(pose));
        } else if (what == "action") {
            in = In::action;
            Action action;
            action.number = static_cast<int>(words.number());
            action.name = words.next();
            const std::string_view end = words.isEmpty() ? "" : words.next();
            action.end = end == "loop"   ? Action::End::loops
                         : end == "stay" ? Action::End::stays
                                         : Action::End::stands;
            std::erase_if(figure.actions, [&](const Action& other) { return other.number == action.number; });
            figure.actions.push_back(std::move(action));
        } else if (what == "flat") {
            figure.isTwoDimensional = true;
        } else {
            throw FormatError("unknown word \"{}\"", what);
        }
    }

    void readIndentedLine(Words& words) {
        if (in == In::bodyPart) return readRing(words);
        if (in == In::action) return readKeyframe(words);
        if (in != In::pose) throw FormatError("there is no limb, pose or action above this indented line");
        const std::string name(words.next());
        const Vector3 degrees = words.vector();
        const Vector3 offset = words.isEmpty() ? Vector3() : words.vector();
        // Numbers for a left bone are always mirrored, even if the line names only this bone.
        const bool isLeftBone = name.ends_with('l') && has(name.substr(0, name.size() - 1) + "r");
        const auto turn = [&](const Side& side) {
            current->turns[bone(side, name)] = {side.turned(degrees), side.placed(offset)};
        };
        isLeftBone ? turn(Side{-1}) : forEachSide(name, turn);
    }

    void readKeyframe(Words& words) {
        Action& action = figure.actions.back();
        const float time = words.number();
        if (!action.moments.empty() && time <= action.moments.back().time)
            throw FormatError("the times of the action \"{}\" must grow", action.name);
        Action::Keyframe& moment = action.moments.emplace_back();
        moment.time = time;
        moment.poseName = words.next();
        findPose(moment.poseName);
        if (!words.isEmpty()) moment.event = words.next();
    }

    // A side of the body: 1 is the right one, -1 the left one.
    struct Side {
        float sign = 1;

        std::string named(std::string_view name) const {
            return name.ends_with('*') ? std::string(name.substr(0, name.size() - 1)) + (sign > 0 ? "r" : "l")
                                       : std::string(name);
        }
        Vector3 placed(const Vector3& place) const { return {place.x * sign, place.y, place.z}; }
        Vector3 turned(const Vector3& degrees) const {
            return {degrees.x, degrees.y * sign, degrees.z * sign};
        }
    };
    template <class Function>
    static void forEachSide(std::string_view name, const Function& function) {
        function(Side{1});
        if (name.find('*') != name.npos) function(Side{-1});
    }

    void addBone(const Side& side, const std::string& name, const std::string& above, const Vector3& place,
                 bool maySinkIntoGround) {
        Bone made{side.named(name), std::nullopt, side.placed(place), maySinkIntoGround};
        if (!above.empty() && above != "-") {
            made.above = bone(side, above);
            made.maySinkIntoGround = maySinkIntoGround || figure.bones[*made.above].maySinkIntoGround;
        }
        if (has(made.name)) throw FormatError("there are two bones \"{}\"", made.name);
        figure.bones.push_back(std::move(made));
    }

    bool has(std::string_view name) const {
        return std::ranges::find(figure.bones, name, &Bone::name) != figure.bones.end();
    }
    /// Finds the bone that a name means on one side of the body: "arm*" is "armr" or "arml". If there is only
    /// one bone "head", "head*" is this bone on both sides, so that one line can add both eyes to the head.
    std::size_t bone(const Side& side, std::string_view name) const {
        for (const std::string& wanted : {side.named(name), std::string(name.substr(0, name.find('*')))}) {
            const auto found = std::ranges::find(figure.bones, wanted, &Bone::name);
            if (found != figure.bones.end()) return static_cast<std::size_t>(found - figure.bones.begin());
        }
        throw FormatError("there is no bone \"{}\"", name);
    }

    void readRing(Words& words) {
        const std::string names(words.next());
        const Vector3 place = words.vector();
        const float width = words.number(), depth = words.number();
        if (!words.isEmpty()) colour = named(words.next());
        const std::size_t plus = names.find('+');
        const std::string first = names.substr(0, plus);
        const std::string second = plus == names.npos ? first : names.substr(plus + 1);

        if (std::exchange(isNew, false)) {
            currentBodyPart = figure.bodyParts.size();
            forEachSide(names, [&](const Side&) { figure.bodyParts.push_back({sides, {}}); });
        }
        std::size_t bodyPart = currentBodyPart;
        // If the limb exists on both sides of the body, both copies get this ring of points, even if the
        // ring's bone is in the middle of the body.
        for (const float sign : {1.0f, -1.0f}) {
            if (bodyPart == figure.bodyParts.size()) break;
            const Side side{sign};
            const std::size_t own = bone(side, first);
            figure.bodyParts[bodyPart++].rings.push_back({own, bone(side, second),
                                                          figure.restingPosition(own) + side.placed(place),
                                                          width, depth, colour});
        }
    }

    void readBall(Words& words) {
        const int sideCount = static_cast<int>(words.number());
        const Colour ballColour = named(words.next());
        const std::string name(words.next());
        const Vector3 place = words.vector(), size = words.vector();
        const int rows = std::max(sideCount / 2, 2);
        forEachSide(name, [&](const Side& side) {
            BodyPart bodyPart{sideCount, {}};
            const std::size_t own = bone(side, name);
            const Vector3 centre = figure.restingPosition(own) + side.placed(place);
            for (int i = 0; i <= rows; ++i) {
                const float angle =
                    std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(rows);
                const float round = std::max(std::sin(angle), 0.01f);
                bodyPart.rings.push_back({own, own, centre - Vector3(0, std::cos(angle) * size.y, 0),
                                          size.x * round, size.z * round, ballColour});
            }
            figure.bodyParts.push_back(std::move(bodyPart));
        });
    }

    const Pose& findPose(std::string_view name) const {
        const auto found = poses.find(std::string(name));
        if (found == poses.end()) throw FormatError("there is no pose \"{}\"", name);
        return found->second;
    }

    Colour named(std::string_view name) const {
        const auto found = colours.find(std::string(name));
        if (found == colours.end()) throw FormatError("there is no colour \"{}\"", name);
        return found->second;
    }

    std::map<std::string, Colour> colours;
    std::map<std::string, Pose> poses;
    Pose* current = nullptr;

    int sides = 6;
    Colour colour;
    bool isNew = false;
    std::size_t currentBodyPart = 0;
};

}  // namespace

Figure Figure::read(const std::string& file) {
    FigureReader reading;
    reading.read(file);
    Figure figure = reading.finished();
    if (figure.bones.empty()) throw FormatError("{} has no bones", file);
    for (const BodyPart& bodyPart : figure.bodyParts)
        if (bodyPart.rings.size() < 2 || bodyPart.sides < 3)
            throw FormatError("{}: a limb needs at least three sides and two rings", file);
    for (const Action& action : figure.actions)
        if (action.moments.size() < 2)
            throw FormatError("{}: the action \"{}\" needs at least two moments", file, action.name);
    return figure;
}

Vector3 Figure::restingPosition(std::size_t bone) const {
    const Bone& own = bones[bone];
    return own.above ? restingPosition(*own.above) + own.place : own.place;
}
