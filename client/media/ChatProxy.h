#pragma once

#include "client/net/BaseProxy.h"

namespace client {

class Proto50105008;

/// Plays the voice messages of the chat. The scripts do everything else in the chat.
class ChatProxy : public BaseProxy {
public:
    void init() override;

private:
    void returnVoiceMsg(const Proto50105008& message);
};

}  // namespace client
