#include "engine/app/Files.h"
#include "engine/core/Json.h"

#include <cstdio>
#include <exception>
#include <string>
#include <utility>

// Puts models that buildfigure has made, like heroes, into the file of a scene or of a larger template. If an
// object in this file has a member like "template": "hero", the object of "hero.template.json" takes its
// place, but keeps the replaced object's other members, like "name" or "position". Objects with the same
// parent need different names, since bones are found by their paths. In the end, all other templates in the
// folder are removed, because the game doesn't need them.

namespace {

using engine::Json;

constexpr const char* ending = ".template.json";

class Placing {
public:
    explicit Placing(std::string file)
        : file(std::move(file)), folder(this->file.substr(0, this->file.rfind('/'))) {}

    void run() {
        Json content = Json::read(engine::files::readText(file));
        if (content.has("objects"))
            content.set("objects", replaceTemplatesIn(content["objects"], ""));
        else
            content = placed(content, "");
        engine::files::write(file, content.write());
        for (const std::string& other : engine::files::filesIn(folder))
            if (other.ends_with(ending) && other != file) engine::files::remove(other);
    }

private:
    Json replaceTemplatesIn(const Json& objects, const std::string& above) const {
        Json list{Json::List()};
        for (const Json& object : objects.list()) list.add(placed(object, above));
        return list;
    }

    /// Returns the object, after replacing it or the objects below it by the templates that they name.
    /// `above` is the path of the object's parent.
    Json placed(Json object, const std::string& above) const {
        if (!object.has("template")) {
            if (object.has("children"))
                object.set("children",
                           replaceTemplatesIn(object["children"], above + object["name"].toText() + "/"));
            return object;
        }
        const std::string name = object["template"].toText();
        Json figure = Json::read(engine::files::readText(folder + "/" + name + ending));
        figure = withCorrectedPaths(figure, name + "/", above + object["name"].toText(name) + "/");
        for (const auto& [member, value] : object.members())
            if (member != "template") figure.set(member, value);
        return figure;
    }

    /// A model refers to its own objects by their paths. This function returns a copy of `value` in which the
    /// paths that began with `from` begin with `to`.
    static Json withCorrectedPaths(const Json& value, const std::string& from, const std::string& to) {
        if (value.isText()) {
            const std::string text = value.toText();
            return text.starts_with(from) ? Json(to + text.substr(from.size())) : value;
        }
        if (value.isList()) {
            Json list{Json::List()};
            for (const Json& entry : value.list()) list.add(withCorrectedPaths(entry, from, to));
            return list;
        }
        if (!value.isObject()) return value;
        Json object{Json::Members()};
        for (const auto& [member, entry] : value.members())
            object.set(member, withCorrectedPaths(entry, from, to));
        return object;
    }

    std::string file;
    std::string folder;
};

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs(
            "usage: placefigures FOLDER/FILE\n"
            "Puts the built figures of FOLDER into the scene or template FILE, where its objects name\n"
            "them as \"template\". Then it deletes all other templates in FOLDER.\n",
            stderr);
        return 2;
    }
    try {
        Placing(arguments[1]).run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "placefigures: %s\n", error.what());
        return 1;
    }
}
