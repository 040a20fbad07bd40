// The developer page of clubs: the player's own, its season, and points for both.
#include "engine/app/window.h"
#include "engine/uikit/screens/navigation.h"
#include "game/base/request.h"
#include "game/clubs/club_manager.h"
#include "tools/player_pages/foldout.h"
#include "ui/clubs/season_results.h"

namespace torvex::game {
namespace {

// Shows the user's club and its season, and sends requests that change the club's lock, its points
// and the player's. RenderDebugPanel leads to DrawSeason and that to DrawLeaderboard, and each
// returns early when its data is not there. Clubs and Season dereference without a test, so they
// may be called only once RenderDebugPanel has found that the Game exists.
TXClubManager& Clubs() { return *Game::ClubManager(); }
ClubManagerSeasonLeaderboard& Season() { return *Clubs().SeasonLeaderboard(); }

// Hands over a signed step, such as -10 or 100; the caller decides what it is applied to.
void DrawSteps(const std::function<void(int64_t change)>& change) {
    for (const int64_t step : {1, 10, 100, 1000}) {
        const GuiHorizontal row(GuiAlign::Left);
        if (Gui::Button("-", Width(60))) change(-step);
        Gui::Label(Format("{0}", step), Width(75));
        if (Gui::Button("+", Width(60))) change(step);
    }
}

void DrawEntries(const List<Shared<TXGlobalLeaderboardClubEntry>>& entries) {
    for (int i = 0; i < entries.Count(); ++i) {
        const std::string& name = OrEmpty(entries[i]->clubName);
        // The number is the place in the list passed in, starting at 001, and is not read from the
        // entry.
        Gui::Label(Format("{0:D3}. {1}  {2}", i + 1, name.empty() ? "UNKNOWN" : name, entries[i]->score));
    }
}

void DrawLeaderboard(const Guid& clubId) {
    const auto& board = Season().GetSeasonLeaderboard();
    // A board fetched earlier stays visible while a newer one is on its way; the button is left
    // out until it arrives.
    if (Season().IsWaitingForLeaderboard())
        Gui::Label(board ? "Refreshing leaderboard..." : "Getting leaderboard...");
    else if (Gui::Button(board ? "Refresh Leaderboard" : "Get Leaderboard", Width(350)))
        Season().NetworkGetSeasonLeaderboard(clubId);
    if (!board) return;

    Gui::Label(Format("Leaderboard position: {0}", Season().UserClubRank()));
    Gui::Label(Format("Club Points: {0}", Season().UserClubPoints()));
    if (Season().IsWaitingForDebugClubPoints())
        Gui::Label("Changing points...");
    else
        DrawSteps([&](int64_t change) {
            // Sends a new total, not a change: at 250 points the "-" button of step 100 sends 150.
            // The time passed along is one day, 86,400 seconds, after the season's end.
            Season().DebugSetClubPoints(Season().SeasonId(), clubId, Season().UserClubPoints() + change,
                                        Season().ClubSeason()->endDate.AddSeconds(86'400));
        });
    DrawEntries(board->top);
    DrawEntries(board->entries);
}

void DrawSeason(const Guid& clubId) {
    if (!Clubs().UserClubSynced()) return Gui::Label("Awaiting club sync...", Width(200));
    // Stands before the test for an active season, so the popup can be opened without one.
    if (Gui::Button("Show Fake Season End Popup", Width(350)))
        Navigation::OpenPopup(PopupNames::ClubSeasonResultsPopup, Make<ClubSeasonResultsPopupData>(true));
    // Only bound here; it is dereferenced after SeasonActive has held.
    const auto& season = Season().ClubSeason();
    if (!Season().SeasonActive()) return Gui::Label("No active season...");
    Gui::Label(Format("{0} active between {1} and {2}", OrEmpty(season->name), season->startDate.ToIso(),
                      season->endDate.ToIso()));
    DrawLeaderboard(clubId);
}

void RenderDebugPanel() {
    if (!Game::Exists()) return;
    if (!Clubs().IsUserInClub()) return Gui::Label("Not in a club yet.");

    const TXClub& club = *Clubs().UserClub()->Club;
    Gui::Label("Guid: " + club.clubId.ToString());
    Gui::Label("Name: " + OrEmpty(club.name));
    Gui::Label("Locale: " + OrEmpty(club.locale));
    if (Gui::Button("Copy Club ID to clipboard.", Width(350))) Window::SetClipboard(club.clubId.ToString());
    // Caption and request both come from the current lock, so a press asks for the opposite state.
    if (Gui::Button(club.nameAndDescLocked ? "Unlock name and description" : "Lock name and description",
                    Width(350)))
        Request(Api::DebugLockClub, {!club.nameAndDescLocked}, kQuiet);

    // The member data may be missing, so it is tested before its points are read.
    if (const auto self = Clubs().UserClubMemberData(); self && Season().SeasonInProgress()) {
        Gui::Label(Format("User Club points: {0}", self->clubPoints));
        // DebugSetPlayerPoints takes the change itself, unlike the club's points, where the new
        // total is sent.
        if (Clubs().IsWaitingForDebugPoints())
            Gui::Label("Changing points...");
        else
            DrawSteps([](int64_t change) { Clubs().DebugSetPlayerPoints(change); });
    }
    if (Foldout("Club Season", "club season")) DrawSeason(club.clubId);
}

[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Clubs", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
