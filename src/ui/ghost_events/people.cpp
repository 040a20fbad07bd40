/*
 * Fills the elements that show an opponent or the player around a ghost race, and turns times and
 * trophy amounts into text. Both elements write names, pictures, times, standings and a car card
 * into optional widgets. The opponent's Refresh decides first whether a time may be seen, and the
 * time and its difference follow from that; a car picture can be put in later by UseCarImage. The
 * player's element has two forms, one with a challenge time and one with a standing in the event.
 */
#include "ui/ghost_events/people.h"

#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/data/events/pvg_event.h"
#include "game/data/wire/live_config.h"
#include "ui/cars/car_card.h"
#include "ui/clubs/club_mark.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Indexed by the difficulty number, together with the colours below. ShowDifficulty checks the
// range against this table only, so both must keep the same length and order.
constexpr Key kDifficultyLabelKeys[] = {Key::EASY_MONEY_NOVICE, Key::EASY_MONEY_PRO, Key::EASY_MONEY_RACER};
constexpr Palette::Key kDifficultyColours[] = {Palette::Key::Easy, Palette::Key::Medium, Palette::Key::Hard};

std::string InDigits(double seconds) {
    // The small addend keeps a product such as 83455.99999999999 from being cut to 83455. So
    // 83.456 seconds gives 83456 and reads 01:23:456. Minutes wrap at 60, and a full hour reads as
    // zero. Expects no negative values.
    const int64_t milliseconds = static_cast<int64_t>(seconds * 1000 + 0.0001);
    return Format("{0:D2}:{1:D2}:{2:D3}", milliseconds / 60'000 % 60, milliseconds / 1000 % 60,
                  milliseconds % 1000);
}

}  // namespace

std::string RaceTimeText(double seconds) {
    return seconds > 0 ? InDigits(seconds) : PvGEventOpponentElement::kNoChallengeTime;
}

std::string TimeDifferenceText(double seconds) {
    if (seconds == 0) return InDigits(0);
    // A difference below a millisecond is raised to one, so a signed text never reads as all
    // zeros: 0.0004 gives +00:00:001. The sign is taken off first, as InDigits works on the bare
    // amount.
    return (seconds > 0 ? "+" : "-") + InDigits(std::max(std::abs(seconds), 0.001));
}

// Adds only the plus. Zero stays without a sign, and a negative amount depends on FormatAmount for
// its minus.
std::string WithSign(int64_t amount) { return (amount > 0 ? "+" : "") + FormatAmount(amount); }

DESCRIBE(PvGEventOpponentElement, Component) {
    FIELDS(m_name, m_profilePicture, m_clubMark, m_difficultyImage, m_difficultyLabel,
           m_difficultyWinTrophiesLabel, m_difficultyLoseTrophiesLabel, m_challengeTime, m_challengeDelta,
           m_positiveChallengeDeltaColour, m_negativeChallengeDeltaColour, m_position, m_trophies, m_car);
}
DESCRIBE(PvGEventPlayerElement, Component) {
    FIELDS(m_name, m_profilePicture, m_challengeTime, m_position, m_trophies, m_car);
}

// ---------------------------------------------------------------- an opponent

void PvGEventOpponentElement::Refresh(const Shared<PVGRaceOpponentData>& data, float playerChallengeTime,
                                      const Shared<Sprite>& opponentCarImage, bool showAITimes) {
    // Without data the element keeps what it showed before.
    if (!data || !data->m_opponent) return;
    const PvGMatchmakeOpponent& opponent = *data->m_opponent;
    if (m_profilePicture) m_profilePicture->Show(opponent.socialId.value_or(""));
    if (m_clubMark) m_clubMark->Show(opponent.clubId, opponent.clubBadge);
    SetText(m_name, NameOrUnknown(opponent.socialName.value_or("")));

    const bool isGhost = !opponent.ghostURL.value_or("").empty();
    // The live configuration can hide times altogether. Otherwise a ghost's time shows whenever it
    // is above zero, and that of an opponent without a recording only if the caller allows it.
    const bool showsTime = !Game::LiveConfigVars()->HidePvgOpponentRaceTimeOnSelection &&
                           (showAITimes || isGhost) && opponent.finishTime > 0;
    SetText(m_challengeTime, RaceTimeText(showsTime ? opponent.finishTime : 0));
    // Above zero means the opponent was slower: 62.5 against the player's 60 reads +00:02:500 in
    // the positive colour. Without a time of the player's own there is nothing to compare, and the
    // text is emptied so that no earlier one remains.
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
    if (m_car) {
        m_car->RefreshData(data->m_car, opponentCarImage);
        // Taken from the matchmaking record, not from the car's data, and set once the card has
        // been filled.
        m_car->ShowPP(ToInt32(opponent.pp));
    }
    ShowDifficulty(opponent);
}

void PvGEventOpponentElement::ShowDifficulty(const PvGMatchmakeOpponent& opponent) {
    const int difficulty =
        static_cast<int>(opponent.difficulty);  // as the backend says, which may be anything
    const bool isKnown = difficulty >= 0 && difficulty < std::ssize(kDifficultyLabelKeys);
    const Shared<Sprite> bars = SpritesPalette::GetRaceDifficultySprite(difficulty);
    SetSprite(m_difficultyImage, bars);
    SetActive(m_difficultyImage, bars != nullptr);  // without one it would be a white square
    SetText(m_difficultyLabel, isKnown ? Localise(kDifficultyLabelKeys[difficulty]) : "");
    // An unknown difficulty leaves the tint alone, which doesn't show because the text is empty.
    if (isKnown) SetTint(m_difficultyLabel, Palette::GetColour(kDifficultyColours[difficulty]));
    SetText(m_difficultyWinTrophiesLabel, WithSign(opponent.playerTrophiesForWin));
    SetText(m_difficultyLoseTrophiesLabel, WithSign(opponent.playerTrophiesForLose));
}

// Changes the picture alone, so a capture that finishes late doesn't need another full Refresh.
void PvGEventOpponentElement::UseCarImage(const Shared<Sprite>& carImage) {
    if (m_car) m_car->UseCarImage(carImage);
}

// ---------------------------------------------------------------- the player

void PvGEventPlayerElement::ShowPlayer(const Shared<UserCar>& playerUserCar) {
    SetText(m_name, PlayerSocialName());
    if (m_profilePicture) m_profilePicture->ShowOwn();
    if (m_car) m_car->RefreshData(playerUserCar);
}

// Each of the two forms sets the visibility of time, position and trophies, so one element can
// switch between them without leftovers.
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
    // Padded to three digits, so 7 reads 007; longer numbers keep their digits.
    SetText(m_position, Format("{0:D3}", playerEventPosition));
    SetText(m_trophies, FormatAmount(playerEventTrophies));
}

}  // namespace torvex::game
