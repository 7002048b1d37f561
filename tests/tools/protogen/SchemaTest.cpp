#include "tools/protogen/Schema.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

/// The error message for this schema, without the file's path. It is empty if the schema is correct.
std::string errorMessageFor(const std::string& text) {
    const auto path = std::filesystem::temp_directory_path() / ("protogen-" + std::to_string(::getpid()));
    std::ofstream(path) << text;
    std::string errorMessage;
    try {
        Schema({path});
    } catch (const std::exception& error) {
        errorMessage = error.what();
    }
    std::filesystem::remove(path);
    return errorMessage.starts_with(path.string()) ? errorMessage.substr(path.string().size()) : errorMessage;
}

TEST(Schema, schemaErrorsReportTheMistakeAndItsLineNumber) {
    const std::string pairSchema = "struct ProtoPair\n  key int\n";
    EXPECT_EQ(errorMessageFor(pairSchema + "push 80100001\n  pairs ProtoPair[]\n"), "");
    EXPECT_EQ(errorMessageFor("message 80100001\n"),
              ":1: expected a request, reply, push or struct: message 80100001");
    EXPECT_EQ(errorMessageFor("push 801\n"), ":1: a push needs a number of eight digits");
    EXPECT_EQ(errorMessageFor("  key int\n"), ":1: a member without a message");
    EXPECT_EQ(errorMessageFor(pairSchema + "  key long\n"), ":3: a second key");
    EXPECT_EQ(errorMessageFor(pairSchema + "  flags bool[]\n"), ":3: the protocol has no lists of bool");
    EXPECT_EQ(errorMessageFor(pairSchema + "  value integer\n"), "ProtoPair: no struct is called integer");
    EXPECT_EQ(errorMessageFor(pairSchema + pairSchema), "ProtoPair: exists twice");
    // With such a struct, a server could nest a message so deeply that reading it takes the whole stack.
    EXPECT_EQ(errorMessageFor("struct ProtoA\n  b ProtoB\nstruct ProtoB\n  a ProtoA[]\n"),
              "ProtoA: holds itself");
}

}  // namespace
