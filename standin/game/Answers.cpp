#include "standin/game/Answers.h"

#include "standin/game/SampleFile.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/util/json_util.h>

#include <fstream>
#include <memory>
#include <stdexcept>

namespace standin {
namespace {

/// The definitions of all messages, which the build has written to the file SCHEMA.
class Schema {
public:
    Schema() {
        std::ifstream bytes(SCHEMA, std::ios::binary);
        google::protobuf::FileDescriptorSet files;
        if (!files.ParseFromIstream(&bytes)) throw std::runtime_error("can't read " SCHEMA);
        for (const auto& file : files.file()) pool.BuildFile(file);
    }

    std::string encode(const std::string& number, const nlohmann::json& fields) {
        const auto* kind = pool.FindMessageTypeByName("protocol.Proto" + number);
        if (!kind) throw std::runtime_error("there is no message " + number);
        const std::unique_ptr<google::protobuf::Message> message(factory.GetPrototype(kind)->New());
        const auto done = google::protobuf::util::JsonStringToMessage(fields.dump(), message.get());
        if (!done.ok()) throw std::runtime_error(number + ": " + std::string(done.message()));
        return message->SerializeAsString();
    }

private:
    google::protobuf::DescriptorPool pool;
    google::protobuf::DynamicMessageFactory factory;
};

}  // namespace

std::map<std::int32_t, std::string> readAnswers(const std::string& file) {
    std::map<std::int32_t, std::string> answers;
    readJsonFile(file, [&answers](const nlohmann::json& written) {
        Schema schema;
        for (const auto& [number, fields] : written.items())
            answers[std::stoi(number)] = schema.encode(number, fields);
    });
    return answers;
}

}  // namespace standin
