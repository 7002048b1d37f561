#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto50104002.h"
#include "engine/app/Files.h"
#include "standin/game/Answers.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <exception>
#include <string>

namespace standin {
namespace {

TEST(AnswersTest, serverResponsesAreReadFromTheFileAndItsErrorsAreReported) {
    const engine::TemporaryFolder folder;
    const auto read = [&folder](const std::string& text) {
        engine::files::write(folder / "answers.json", text);
        return readAnswers(folder / "answers.json");
    };
    const auto answers = read(R"({  // the player's mail
        "50104002": {"mail_list": [{"mail_id": "9007199254740993", "mail_title": "你好", "has_read": 1}]}})");
    ASSERT_EQ(answers.size(), 1u);
    const auto mails = client::ProtobufNet::unSerialize<client::Proto50104002>(answers.at(50104002));
    ASSERT_EQ(mails->mail_list.size(), 1u);
    EXPECT_EQ(mails->mail_list[0].mail_id, 9007199254740993);
    EXPECT_EQ(mails->mail_list[0].mail_title, "你好");

    for (const auto& [text, expectedError] :
         {std::pair(R"({"50104002": {"mail_lits": []}})", "mail_lits"),
          std::pair(R"({"50104992": {}})", "50104992"), std::pair("{", "line 1")})
        try {
            read(text);
            ADD_FAILURE() << text;
        } catch (const std::exception& error) {
            EXPECT_THAT(error.what(), testing::AllOf(testing::HasSubstr("answers.json"),
                                                     testing::HasSubstr(expectedError)));
        }
}

}  // namespace
}  // namespace standin
