#include "engine/app/Files.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <thread>

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Files, writingAFileCreatesItsFoldersAndReplacesTheOldFile) {
    const TemporaryFolder folder;
    const std::string path = folder / "a/b/名.txt";
    const std::string bytes("one\0two", 7);
    files::write(path, bytes);
    EXPECT_EQ(files::read(path), bytes);
    EXPECT_EQ(files::fileSize(path), 7u);
    files::write(path, "");
    EXPECT_EQ(files::read(path), "");
    EXPECT_THAT(files::filesIn(folder / "a/b"), ElementsAre(path)) << "writing left another file behind";

    const std::string large(300'000, 'x');
    files::writeAndFlush(path, large);
    EXPECT_EQ(files::read(path), large);
    EXPECT_THAT(files::filesIn(folder / "a/b"), ElementsAre(path));
}

TEST(Files, readersNeverSeeAHalfWrittenFile) {
    const TemporaryFolder folder;
    const std::string path = folder / "file";
    const std::string texts[] = {std::string(100'000, 'a'), std::string(200'000, 'b')};
    files::write(path, texts[0]);
    std::atomic<bool> isDone = false;
    std::thread writer([&] {
        for (int i = 0; i < 200; ++i) files::write(path, texts[i % 2]);
        isDone = true;
    });
    while (!isDone) {
        const std::string text = files::read(path);
        ASSERT_TRUE(text == texts[0] || text == texts[1]) << text.size();
    }
    writer.join();
}

TEST(Files, temporaryFilesOfAKilledProcessAreDeleted) {
    const TemporaryFolder folder;
    const pid_t endedProcess = fork();
    if (endedProcess == 0) _exit(0);
    waitpid(endedProcess, nullptr, 0);
    const std::string abandonedFile = folder / "maps/a.ab." + std::to_string(endedProcess) + "-12.new";
    const std::string ownTemporaryFile = files::temporaryPathFor(folder / "maps/a.ab");
    const std::string unrelatedFiles[] = {ownTemporaryFile, folder / "maps/what is.new",
                                          folder / "4711-1.new", folder / "b.x-1.new"};
    files::write(abandonedFile, "half");
    for (const std::string& unrelatedFile : unrelatedFiles) files::write(unrelatedFile, "x");
    files::removeAbandonedTemporaryFiles(folder.path);
    EXPECT_FALSE(files::exists(abandonedFile));
    for (const std::string& unrelatedFile : unrelatedFiles)
        EXPECT_TRUE(files::exists(unrelatedFile)) << unrelatedFile;
    files::removeAbandonedTemporaryFiles(folder / "missing");
}

TEST(Files, theByteOrderMarkIsWrittenOnceAndSkippedWhenReading) {
    const TemporaryFolder folder;
    const std::string path = folder / "log.txt";
    files::append(path, "one\n", files::ByteOrderMark::utf8);
    files::append(path, "two\n", files::ByteOrderMark::utf8);
    EXPECT_EQ(files::read(path), "\xEF\xBB\xBFone\ntwo\n");
    EXPECT_EQ(files::readText(path), "one\ntwo\n");
}

TEST(Files, fileErrorsReportTheFileAndTheReason) {
    const TemporaryFolder folder;
    const auto errorThrownBy = [](auto&& action) -> std::string {
        try {
            action();
            return "nothing failed";
        } catch (const FileError& error) {
            return error.what();
        }
    };
    const std::string missingPath = folder / "missing";
    EXPECT_THAT(errorThrownBy([&] { files::read(missingPath); }),
                testing::HasSubstr(missingPath + ": No such file"));
    EXPECT_NE(errorThrownBy([&] { files::read(folder.path); }), "nothing failed");
    EXPECT_NE(errorThrownBy([&] { files::fileSize(missingPath); }), "nothing failed");
    EXPECT_NE(errorThrownBy([&] { files::filesIn(missingPath); }), "nothing failed");
    EXPECT_NE(errorThrownBy([&] { files::rename(missingPath, folder / "other"); }), "nothing failed");

    files::write(folder / "file", "");
    EXPECT_NE(errorThrownBy([&] { files::write(folder / "file/below", ""); }), "nothing failed");

    EXPECT_FALSE(files::exists(missingPath));
    EXPECT_FALSE(files::exists(folder.path));
    files::remove(missingPath);
    files::removeFolder(missingPath);
}

TEST(Files, aPathWithAZeroByteIsRefused) {
    const TemporaryFolder folder;
    const std::string existingFile = folder / "victim";
    const std::string path = existingFile + std::string("\0/../own", 8);
    files::write(existingFile, "precious");
    EXPECT_FALSE(files::exists(path) || files::folderExists(path));
    EXPECT_THROW(files::read(path), FileError);
    EXPECT_THROW(files::write(path, "x"), FileError);
    EXPECT_THROW(files::append(path, "x"), FileError);
    EXPECT_THROW(files::remove(path), FileError);
    EXPECT_THROW(files::removeFolder(path), FileError);
    EXPECT_THROW(files::rename(path, folder / "own"), FileError);
    EXPECT_EQ(files::read(existingFile), "precious");
}

TEST(Files, filesAndFoldersAreListedFoundRenamedAndDeleted) {
    const TemporaryFolder folder;
    for (const char* name : {"b.lua", "a.lua", "sub/deep/a.lua", "sub/c.lua"})
        files::write(folder / name, "x");
    EXPECT_THAT(files::filesIn(folder.path), ElementsAre(folder / "a.lua", folder / "b.lua"));
    EXPECT_THAT(files::foldersIn(folder.path), ElementsAre(folder / "sub"));
    EXPECT_THAT(files::find(folder.path, "a.lua"), ElementsAre(folder / "a.lua", folder / "sub/deep/a.lua"));

    files::rename(folder / "a.lua", folder / "b.lua");
    EXPECT_FALSE(files::exists(folder / "a.lua"));
    files::removeFolder(folder / "sub");
    EXPECT_THAT(files::foldersIn(folder.path), ElementsAre());
    EXPECT_THROW(files::remove(folder.path), FileError) << "remove() must not delete a folder";
}

TEST(Files, theFreeSpaceOfTheDiskIsChecked) {
    const TemporaryFolder folder;
    EXPECT_TRUE(files::hasFreeSpace(folder / "not/there/yet", 1));
    EXPECT_FALSE(files::hasFreeSpace(folder / "not/there/yet", std::int64_t{1} << 60));
    EXPECT_FALSE(files::hasFreeSpace("/proc/x", 1));
}

TEST(Files, fileNamesThatPointOutsideTheirFolderAreRefused) {
    EXPECT_EQ(files::pathInside("/game", "a/./b//c.txt"), "/game/a/b/c.txt");
    EXPECT_EQ(files::pathInside("/game", "a\\..\\b.txt"), "/game/b.txt");
    for (const std::string name : {"", ".", "..", "/etc/passwd", "../x", "a/../../x", "..\\x", "a/.."})
        EXPECT_THROW(files::pathInside("/game", name), FileError) << name;
    EXPECT_THROW(files::pathInside("/game", std::string("a\0b", 3)), FileError);
}

TEST(Files, fullPathReturnsAnAbsolutePathWithoutDots) {
    const std::string currentFolder = std::filesystem::current_path();
    EXPECT_EQ(files::fullPath("a\\b/../c/"), currentFolder + "/a/c");
    EXPECT_EQ(files::fullPath("/"), "/");
    EXPECT_THROW(files::fullPath(""), FileError);
}

TEST(FileWriter, fileWriterAppendsToAnUnfinishedFile) {
    const TemporaryFolder folder;
    const std::string path = folder / "part/file";
    {
        FileWriter writer(path);
        writer.write("123");
        writer.flush();
        EXPECT_EQ(files::read(path), "123");
    }
    FileWriter writer(path);
    EXPECT_EQ(writer.length(), 3u);
    writer.write("45");
    EXPECT_EQ(writer.length(), 5u);
    writer.close();
    EXPECT_EQ(files::read(path), "12345");
    FileWriter(path, FileWriter::Start::empty).close();
    EXPECT_EQ(files::read(path), "");
}

TEST(FileWriter, writingToAFullDiskThrows) {
    FileWriter writer("/dev/full", FileWriter::Start::empty);
    EXPECT_THROW(
        {
            writer.write("x");
            writer.close();
        },
        FileError);
}

}  // namespace
}  // namespace engine
