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

constexpr const char* templateEnding = ".template.json";

class FigurePlacer {
public:
    explicit FigurePlacer(std::string file)
        : file(std::move(file)), folder(this->file.substr(0, this->file.rfind('/'))) {}

    void run() {
        Json content = Json::read(engine::files::readText(file));
        if (content.has("objects"))
            content.set("objects", replaceTemplatesIn(content["objects"], ""));
        else
            content = replaceTemplate(content, "");
        engine::files::write(file, content.write());
        for (const std::string& otherFile : engine::files::filesIn(folder))
            if (otherFile.ends_with(templateEnding) && otherFile != file) engine::files::remove(otherFile);
    }

private:
    Json replaceTemplatesIn(const Json& objects, const std::string& parentPath) const {
        Json list{Json::List()};
        for (const Json& object : objects.list()) list.add(replaceTemplate(object, parentPath));
        return list;
    }

    /// Returns the object, after replacing it or the objects below it by the templates that they name.
    /// `parentPath` is the path of the object's parent.
    Json replaceTemplate(Json object, const std::string& parentPath) const {
        if (!object.has("template")) {
            if (object.has("children"))
                object.set("children", replaceTemplatesIn(object["children"],
                                                          parentPath + object["name"].toText() + "/"));
            return object;
        }
        const std::string name = object["template"].toText();
        Json figure = Json::read(engine::files::readText(folder + "/" + name + templateEnding));
        figure = withCorrectedPaths(figure, name + "/", parentPath + object["name"].toText(name) + "/");
        for (const auto& [member, value] : object.members())
            if (member != "template") figure.set(member, value);
        return figure;
    }

    /// A model refers to its own objects by their paths. This function returns a copy of `value` in which the
    /// paths that began with `oldPrefix` begin with `newPrefix`.
    static Json withCorrectedPaths(const Json& value, const std::string& oldPrefix,
                                   const std::string& newPrefix) {
        if (value.isText()) {
            const std::string text = value.toText();
            return text.starts_with(oldPrefix) ? Json(newPrefix + text.substr(oldPrefix.size())) : value;
        }
        if (value.isList()) {
            Json list{Json::List()};
            for (const Json& entry : value.list()) list.add(withCorrectedPaths(entry, oldPrefix, newPrefix));
            return list;
        }
        if (!value.isObject()) return value;
        Json object{Json::Members()};
        for (const auto& [member, entry] : value.members())
            object.set(member, withCorrectedPaths(entry, oldPrefix, newPrefix));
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
        FigurePlacer(arguments[1]).run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "placefigures: %s\n", error.what());
        return 1;
    }
}
