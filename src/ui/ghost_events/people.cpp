#include "ui/ghost_events/people.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/services/social.h"
#include "ui/cars/car_card.h"
#include "ui/clubs/club_mark.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr Key kDifficultyLabelKeys[] = {Key::EASY_MONEY_NOVICE, Key::EASY_MONEY_PRO, Key::EASY_MONEY_RACER};

std::string InDigits(double seconds) {
    const int64_t milliseconds = static_cast<int64_t>(seconds * 1000 + 0.0001);
    return Format("{0:D2}:{1:D2}:{2:D3}", milliseconds / 60'000 % 60, milliseconds / 1000 % 60,
                  milliseconds % 1000);
}

std::string NameOrUnknown(const std::string& name) { return name.empty() ? "UNKNOWN" : name; }

}  // namespace

std::string RaceTimeText(double seconds) {
    return seconds > 0 ? InDigits(seconds) : PvGEventOpponentElement::kNoChallengeTime;
}

std::string TimeDifferenceText(double seconds) {
    if (seconds == 0) return InDigits(0);
    return (seconds > 0 ? "+" : "-") + InDigits(std::max(std::abs(seconds), 0.001));
}

std::string WithSign(int64_t amount) { return (amount > 0 ? "+" : "") + std::to_string(amount); }

std::string PlayerSocialName() {
    const UserProfileManager& manager = *Game::UserProfileManager();
    const auto user = VantorSocial_New::Exists() ? VantorSocial_New::Get()->SignedInUser() : nullptr;
    if (user && !manager.HasFlag(TorvexRacingUserAppProfileFlags::HideSocialName))
        return NameOrUnknown(user->Name);
    const auto& profile = manager.UserProfile();
    return NameOrUnknown(profile ? profile->socialName.value_or("") : "");
}

DESCRIBE(ProfilePicture, Component) { FIELDS(m_image, m_placeholder); }
DESCRIBE(PvGEventOpponentElement, Component) {
    FIELDS(m_name, m_profilePicture, m_clubMark, m_difficultyImage, m_difficultyLabel,
           m_difficultyWinTrophiesLabel, m_difficultyLoseTrophiesLabel, m_challengeTime, m_challengeDelta,
           m_positiveChallengeDeltaColour, m_negativeChallengeDeltaColour, m_position, m_trophies, m_car,
           m_PP);
}
DESCRIBE(PvGEventPlayerElement, Component) {
    FIELDS(m_name, m_profilePicture, m_challengeTime, m_position, m_trophies, m_car);
}

// ---------------------------------------------------------------- photos

// By the time that a photo comes, the widget may show somebody else.
void ProfilePicture::Show(const std::string& socialId) {
    m_waitingForProfileWithSocialID = socialId;
    ShowPhoto(nullptr);
    if (socialId.empty() || !LoginManager::Exists()) return;
    LoginManager::Get()->FetchFacebookProfilePicture(
        socialId, [picture = Ref(this), socialId](const Shared<Texture>& photo) {
            if (picture && picture->m_waitingForProfileWithSocialID == socialId) picture->ShowPhoto(photo);
        });
}

void ProfilePicture::ShowOwn() {
    m_waitingForProfileWithSocialID.clear();
    const auto user = VantorSocial_New::Exists()
                          ? VantorSocial_New::Get()->PlayerUser(ESocialProvider::k_eFacebook)
                          : nullptr;
    ShowPhoto(user ? user->ProfilePicture : nullptr);
}

void ProfilePicture::ShowPhoto(const Shared<Texture>& photo) {
    if (m_image && photo) m_image->SetSprite(Sprite::Of(photo));
    SetActive(m_image, photo != nullptr);
    SetActive(m_placeholder, !photo);
}

// ---------------------------------------------------------------- an opponent

void PvGEventOpponentElement::Refresh(const Shared<PVGRaceOpponentData>& data, float playerChallengeTime,
                                      const Shared<Sprite>& opponentCarImage, bool showAITimes) {
    if (!data || !data->m_opponent) return;
    const PvGMatchmakeOpponent& opponent = *data->m_opponent;
    if (m_profilePicture) m_profilePicture->Show(opponent.socialId.value_or(""));
    if (m_clubMark) m_clubMark->Show(opponent.clubId, opponent.clubBadge);
    SetText(m_name, NameOrUnknown(opponent.socialName.value_or("")));

    const bool isGhost = !opponent.ghostURL.value_or("").empty();
    const bool showsTime = !Game::LiveConfigVars()->HidePvgOpponentRaceTimeOnSelection &&
                           (showAITimes || isGhost) && opponent.finishTime > 0;
    SetText(m_challengeTime, RaceTimeText(showsTime ? opponent.finishTime : 0));
    const double difference = opponent.finishTime - playerChallengeTime;
    if (showsTime && playerChallengeTime > 0) {
        SetText(m_challengeDelta, TimeDifferenceText(difference));
        SetTint(m_challengeDelta, difference > 0   ? m_positiveChallengeDeltaColour
                                  : difference < 0 ? m_negativeChallengeDeltaColour
                                                   : Colour::kBlack);
    } else {
        SetText(m_challengeDelta, "");
    }

    SetVisible(m_position, opponent.position >= 1);
    SetText(m_position, Localise(Key::HUD_POS_ABBREVIATION) + " " + std::to_string(opponent.position));
    SetText(m_trophies, FormatAmount(opponent.trophies));
    if (m_car) m_car->RefreshData(data->m_car, opponentCarImage);
    SetText(m_PP, std::to_string(ToInt32(opponent.pp)));
    ShowDifficulty(opponent);
}

void PvGEventOpponentElement::ShowDifficulty(const PvGMatchmakeOpponent& opponent) {
    const int difficulty = static_cast<int>(opponent.difficulty);
    SetSprite(m_difficultyImage, SpritesPalette::GetRaceDifficultySprite(difficulty));
    SetText(m_difficultyLabel,
            difficulty < std::ssize(kDifficultyLabelKeys) ? Localise(kDifficultyLabelKeys[difficulty]) : "");
    SetText(m_difficultyWinTrophiesLabel, WithSign(opponent.playerTrophiesForWin));
    SetText(m_difficultyLoseTrophiesLabel, WithSign(opponent.playerTrophiesForLose));
}

void PvGEventOpponentElement::UseCarImage(const Shared<Sprite>& carImage) {
    if (m_car) m_car->UseCarImage(carImage);
}

// ---------------------------------------------------------------- the player

void PvGEventPlayerElement::ShowPlayer(const Shared<UserCar>& playerUserCar) {
    SetText(m_name, PlayerSocialName());
    if (m_profilePicture) m_profilePicture->ShowOwn();
    if (m_car) m_car->RefreshData(playerUserCar);
}

void PvGEventPlayerElement::Refresh(const Shared<UserCar>& playerUserCar, float challengeTime) {
    ShowPlayer(playerUserCar);
    SetText(m_challengeTime, RaceTimeText(challengeTime));
    SetVisible(m_challengeTime, true);
    SetVisible(m_position, false);
    SetVisible(m_trophies, false);
}

void PvGEventPlayerElement::Refresh(const Shared<UserCar>& playerUserCar, int32_t playerEventPosition,
                                    int64_t playerEventTrophies) {
    ShowPlayer(playerUserCar);
    SetVisible(m_challengeTime, false);
    SetVisible(m_position, true);
    SetVisible(m_trophies, true);
    SetText(m_position, Format("{0:D3}", playerEventPosition));
    SetText(m_trophies, FormatAmount(playerEventTrophies));
}

}  // namespace torvex::game
