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
        std::ifstream schemaFile(SCHEMA, std::ios::binary);
        google::protobuf::FileDescriptorSet files;
        if (!files.ParseFromIstream(&schemaFile)) throw std::runtime_error("can't read " SCHEMA);
        for (const auto& file : files.file()) pool.BuildFile(file);
    }

    std::string encode(const std::string& messageNumber, const nlohmann::json& fields) {
        const auto* descriptor = pool.FindMessageTypeByName("protocol.Proto" + messageNumber);
        if (!descriptor) throw std::runtime_error("there is no message " + messageNumber);
        const std::unique_ptr<google::protobuf::Message> message(factory.GetPrototype(descriptor)->New());
        const auto status = google::protobuf::util::JsonStringToMessage(fields.dump(), message.get());
        if (!status.ok()) throw std::runtime_error(messageNumber + ": " + std::string(status.message()));
        return message->SerializeAsString();
    }

private:
    google::protobuf::DescriptorPool pool;
    google::protobuf::DynamicMessageFactory factory;
};

}  // namespace

std::map<std::int32_t, std::string> readAnswers(const std::string& file) {
    std::map<std::int32_t, std::string> answers;
    readJsonFile(file, [&answers](const nlohmann::json& answersJson) {
        Schema schema;
        for (const auto& [messageNumber, fields] : answersJson.items())
            answers[std::stoi(messageNumber)] = schema.encode(messageNumber, fields);
    });
    return answers;
}

}  // namespace standin
