#include "engine/core/Zip.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"

#include <zip.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fstream>
#include <limits>

namespace engine {
namespace {

std::string errorText(zip_error_t& error) {
    std::string text = zip_error_strerror(&error);
    zip_error_fini(&error);
    return text;
}

/// False for "../x", "a/../../x", "/x" and "C:\x", which lead out of the folder.
bool staysInsideFolder(std::string_view name) {
    const std::string path = text::replaceAll(name, "\\", "/");
    if (path.starts_with('/') || path.find(':') == 1) return false;
    const auto parts = text::split(path, "/");
    return std::find(parts.begin(), parts.end(), "..") == parts.end();
}

std::uint64_t defaultMaxUnpackedBytes(std::size_t packedSize) {
    constexpr std::uint64_t MiB = 1 << 20;
    return std::clamp<std::uint64_t>(std::uint64_t{packedSize} * 100, 64 * MiB, 1024 * MiB);
}

struct ArchiveDeleter {
    void operator()(zip_t* archive) const { zip_discard(archive); }
};
using UnfinishedArchive = std::unique_ptr<zip_t, ArchiveDeleter>;

/// Adds a file or folder to the archive. Its content is only read when the archive is finished.
void addMember(zip_t& archive, const std::string& name, zip_source_t* content) {
    constexpr zip_uint16_t firstDay = 1 << 5 | 1;  // 1 January 1980, in the format of zip archives
    const bool isFolder = name.ends_with('/');
    const zip_int64_t index = isFolder ? zip_dir_add(&archive, name.c_str(), ZIP_FL_ENC_UTF_8)
                                       : zip_file_add(&archive, name.c_str(), content, ZIP_FL_ENC_UTF_8);
    if (isFolder || index < 0) zip_source_free(content);
    if (index < 0 || zip_file_set_dostime(&archive, static_cast<zip_uint64_t>(index), 0, firstDay, 0) != 0)
        throw Error("{} can't be packed: {}", name, zip_strerror(&archive));
}

void finishArchive(UnfinishedArchive archive, const std::string& name) {
    if (zip_close(archive.get()) != 0)
        throw Error("{} can't be finished: {}", name, zip_strerror(archive.get()));
    archive.release();  // zip_close() has freed it
}

}  // namespace

struct ZipArchive::Source {
    std::string bytes;
    zip_t* archive = nullptr;

    ~Source() {
        if (archive) zip_discard(archive);
    }
};

ZipArchive::ZipArchive(std::string bytes, std::optional<std::uint64_t> maxUnpackedBytes)
    : source(std::make_unique<Source>()) {
    source->bytes = std::move(bytes);
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* const buffer =
        zip_source_buffer_create(source->bytes.data(), source->bytes.size(), 0, &error);
    if (buffer) source->archive = zip_open_from_source(buffer, ZIP_RDONLY, &error);
    if (!source->archive) {
        zip_source_free(buffer);
        throw FormatError("no zip archive: {}", errorText(error));
    }
    readMemberList(maxUnpackedBytes.value_or(defaultMaxUnpackedBytes(source->bytes.size())));
}

ZipArchive ZipArchive::fromFile(const std::string& path, std::uint64_t maxUnpackedBytes) {
    int errorCode = 0;
    auto source = std::make_unique<Source>();
    source->archive = zip_open(path.c_str(), ZIP_RDONLY, &errorCode);
    if (!source->archive) {
        zip_error_t error;
        zip_error_init_with_code(&error, errorCode);
        throw FormatError("no zip archive in {}: {}", path, errorText(error));
    }
    return ZipArchive(std::move(source), maxUnpackedBytes);
}

ZipArchive::ZipArchive(std::unique_ptr<Source> source, std::uint64_t maxUnpackedBytes)
    : source(std::move(source)) {
    readMemberList(maxUnpackedBytes);
}
ZipArchive::ZipArchive(ZipArchive&&) noexcept = default;
ZipArchive& ZipArchive::operator=(ZipArchive&&) noexcept = default;
ZipArchive::~ZipArchive() = default;

void ZipArchive::readMemberList(std::uint64_t maxUnpackedBytes) {
    const auto count = static_cast<zip_uint64_t>(zip_get_num_entries(source->archive, 0));
    // libzip accepts an empty file as an archive without members.
    if (count == 0) throw FormatError("a zip archive without members");
    for (zip_uint64_t i = 0; i < count; ++i) {
        zip_stat_t entry;
        constexpr zip_uint64_t requiredFields = ZIP_STAT_NAME | ZIP_STAT_SIZE;
        if (zip_stat_index(source->archive, i, 0, &entry) != 0 ||
            (entry.valid & requiredFields) != requiredFields)
            throw FormatError("member {} of a zip archive can't be read", i);
        if (!staysInsideFolder(entry.name))
            throw FormatError("a zip archive names a place outside its folder: {}", entry.name);
        if (entry.size > std::min<zip_uint64_t>(maxUnpackedBytes, std::numeric_limits<std::size_t>::max()))
            throw FormatError("a zip archive unpacks to too much, at {}", entry.name);
        maxUnpackedBytes -= entry.size;
        memberList.push_back({entry.name, static_cast<std::size_t>(entry.size)});
        indicesByName.emplace(entry.name, i);
    }
}

std::optional<std::size_t> ZipArchive::find(std::string_view name) const {
    const auto entry = indicesByName.find(std::string(name));
    return entry == indicesByName.end() ? std::nullopt : std::optional(entry->second);
}

std::string ZipArchive::read(std::size_t index) const {
    const Member& member = memberList.at(index);
    zip_file_t* const file = zip_fopen_index(source->archive, index, 0);
    if (!file) throw FormatError("{} can't be unpacked: {}", member.name, zip_strerror(source->archive));

    // The buffer grows step by step, since the size in the archive may be wrong. The last read, which finds
    // the end, also compares the checksum.
    std::string bytes;
    zip_int64_t readCount = 0;
    do {
        const std::size_t previousSize = bytes.size();
        const std::size_t growth =
            std::min(member.size - previousSize, std::max<std::size_t>(previousSize, 64 << 10)) + 1;
        bytes.resize(previousSize + growth);
        readCount = zip_fread(file, bytes.data() + previousSize, growth);
        bytes.resize(previousSize + static_cast<std::size_t>(std::max<zip_int64_t>(readCount, 0)));
    } while (readCount > 0 && bytes.size() <= member.size);
    zip_fclose(file);
    if (readCount < 0 || bytes.size() != member.size)
        throw FormatError("{} is damaged in its archive", member.name);
    return bytes;
}

std::optional<std::string> ZipArchive::read(std::string_view name) const {
    const auto index = find(name);
    if (!index) return std::nullopt;
    return read(*index);
}

std::string makeZip(const std::vector<ContentToZip>& files) {
    struct SourceDeleter {
        void operator()(zip_source_t* source) const { zip_source_free(source); }
    };
    zip_error_t error;
    zip_error_init(&error);
    const std::unique_ptr<zip_source_t, SourceDeleter> buffer(
        zip_source_buffer_create(nullptr, 0, 0, &error));
    UnfinishedArchive archive(buffer ? zip_open_from_source(buffer.get(), ZIP_TRUNCATE, &error) : nullptr);
    if (!archive) throw Error("a zip archive can't be started: {}", errorText(error));
    // Closing the archive releases one reference to the buffer. This second reference keeps the buffer until
    // its bytes are read below.
    zip_source_keep(buffer.get());

    for (const auto& [name, bytes] : files)
        addMember(*archive, name, zip_source_buffer(archive.get(), bytes.data(), bytes.size(), 0));
    finishArchive(std::move(archive), "a zip archive");

    zip_stat_t bufferInfo;
    std::string result;
    if (zip_source_stat(buffer.get(), &bufferInfo) != 0 || zip_source_open(buffer.get()) != 0) return result;
    result.resize(bufferInfo.size);
    zip_source_read(buffer.get(), result.data(), result.size());
    zip_source_close(buffer.get());
    return result;
}

void writeZip(const std::string& path, const std::vector<FileToZip>& files) {
    int errorCode = 0;
    UnfinishedArchive archive(zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &errorCode));
    if (!archive) {
        zip_error_t error;
        zip_error_init_with_code(&error, errorCode);
        throw Error("{} can't be written: {}", path, errorText(error));
    }
    for (const FileToZip& file : files) {
        // This is checked here, since finishArchive() wouldn't say which file can't be read.
        if (!std::ifstream(file.path)) throw Error("{} can't be read: {}", file.path, std::strerror(errno));
        addMember(*archive, file.name, zip_source_file(archive.get(), file.path.c_str(), 0, -1));
    }
    finishArchive(std::move(archive), path);
}

}  // namespace engine
