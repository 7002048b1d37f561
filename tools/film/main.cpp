#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "tools/film/FilmWriter.h"
#include "tools/film/Scene.h"

#include <cstdio>
#include <deque>
#include <future>
#include <string>

// Makes a video from painted layers and a table that describes their movement, see Scene.h.

namespace {

void writeVideo(const Scene& scene, const std::string& path) {
    const int frameCount = scene.framesPerSecond * scene.seconds;
    FilmWriter writer(path, {.width = scene.width,
                             .height = scene.height,
                             .framesPerSecond = scene.framesPerSecond,
                             .makesSmallFile = true});
    std::deque<std::future<engine::Image>> pictures;
    for (int nextFrame = 0, writtenFrames = 0; writtenFrames < frameCount; ++writtenFrames) {
        for (; nextFrame < frameCount && pictures.size() < 6; ++nextFrame)
            pictures.push_back(std::async(std::launch::async, [&scene, nextFrame, frameCount] {
                return scene.draw(static_cast<float>(nextFrame) / static_cast<float>(frameCount));
            }));
        writer.addPicture(pictures.front().get());
        pictures.pop_front();
    }
    writer.finish();
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4 && count != 5) {
        std::fputs(
            "usage: drawfilm TABLE FOLDER FILM.mp4            makes a film\n"
            "       drawfilm TABLE FOLDER PICTURE.png SECOND  draws one moment of it\n"
            "FOLDER has the painted layers, and TABLE tells how they move.\n",
            stderr);
        return 2;
    }
    try {
        const std::string folder = arguments[2];
        const Scene scene(engine::files::readText(arguments[1]), [&folder](const std::string& name) {
            return engine::Image::decode(engine::files::read(folder + "/" + name + ".png"));
        });
        if (count == 4)
            writeVideo(scene, arguments[3]);
        else
            engine::files::write(
                arguments[3],
                scene.draw(engine::readNumber<float>(arguments[4]) / static_cast<float>(scene.seconds))
                    .encodePng());
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "drawfilm: %s: %s\n", arguments[1], error.what());
        return 1;
    }
}
