// How people appear on all screens: their photos and names.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/player/opponent_names.h"

namespace torvex::game {

// A person's photo; a placeholder until it has come, and when there is none.
class ProfilePicture : public Component {
    REGISTERED(ProfilePicture)
public:
    void Show(const std::string& socialId);
    void ShowOwn();  // the player's, if he has signed in with a photo

private:
    void ShowPhoto(const Shared<Texture>& photo);

    Ref<Image> m_image;
    Ref<Node> m_placeholder;
    std::string m_waitingForProfileWithSocialID;  // whose photo still belongs here
};

Shared<Sprite> CutRound(const Shared<Texture>& photo);  // none without a photo

std::string PlayerSocialName();  // the player's own

}  // namespace torvex::game
