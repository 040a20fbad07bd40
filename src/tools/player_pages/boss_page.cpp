// The developer page that shows each boss's lines in the boss popup.
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/screens/navigation.h"
#include "game/base/game.h"
#include "game/data/races/boss_database.h"
#include "game/player/opponent_names.h"
#include "game/popups/confirmation_popup_data.h"
#include "tools/player_pages/foldout.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

using QuoteType = BossDatabase::BossQuoteType;

// Lists the quotes of each boss by tier and shows them in the boss popup, singly or one after
// another. KeyOf turns a quote into a localisation key, with None when it cannot be parsed as one,
// and DrawLines leaves out the buttons of such lines. ShowBossPopup shows the first of its lines
// and hands the rest to the popup's callbacks; these start WaitForClose, which calls ShowBossPopup
// again once the popup is closed, until no line is left.
LocalisationKeys KeyOf(const BossData& boss, QuoteType type) {
    return TryParse<LocalisationKeys>(BossDatabase::GetQuote(boss, type)).value_or(LocalisationKeys::None);
}

void ShowBossPopup(const Shared<BossData>& boss, std::vector<QuoteType> lines);

// Takes its arguments by value, since the coroutine can outlive the call that started it and
// references could dangle.
Routine WaitForClose(Shared<BossData> boss, std::vector<QuoteType> lines) {
    const Ref<VantorScreenBase> popup = ScreenManager::Get()->GetPopupInstance(PopupNames::BossPopUp);
    if (!popup) co_return;
    // The popup may be gone before it reports that it is closed, so the reference is tested before
    // IsOpen.
    co_await Until([popup] { return !popup || !popup->IsOpen(); });
    ShowBossPopup(boss, std::move(lines));
}

// Shows the first line; closing it brings the next.
void ShowBossPopup(const Shared<BossData>& boss, std::vector<QuoteType> lines) {
    const std::string anyCar = CarDatabase::Get(0)->DisplayName;  // for lines that name the boss's next one
    // Taking the front needs at least one line, which both callers ensure.
    const auto data =
        Make<ConfirmationPopupData>(BossName(*boss), LocaliseFormat(KeyOf(*boss, lines.front()), anyCar));
    data->m_confirmButtonLabel = data->m_cancelButtonLabel = LocalisationKeys::None;
    data->m_characterImagePath = boss->PanelName;
    data->m_showCloseButton = true;
    lines.erase(lines.begin());
    // Confirming and closing both go on with a copy of what is left. "Show All" passes start, lost
    // and won: the first popup keeps lost and won, the second keeps won, and the third gets no
    // callback.
    if (!lines.empty())
        data->m_confirmCallback =
            data->m_closeCallback = [=] { Game::StartDelegateCoroutine(WaitForClose(boss, lines)); };
    Navigation::OpenPopup(PopupNames::BossPopUp, data);
}

struct Line {
    const char* button;
    QuoteType type;
};

void DrawLines(const Shared<BossData>& boss, const std::string& label, const Line& start, const Line& won,
               const Line& lost) {
    const auto has = [&](const Line& line) { return KeyOf(*boss, line.type) != LocalisationKeys::None; };
    if (!has(start) && !has(won) && !has(lost)) return;

    const GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label, Width(180));
    // Needs all three lines, because ShowBossPopup does not skip one without a key.
    if (has(start) && has(won) && has(lost) && Gui::Button("Show All", Width(180)))
        ShowBossPopup(boss, {start.type, lost.type, won.type});
    for (const Line& line : {start, won, lost})
        if (has(line) && Gui::Button(line.button, Width(180))) ShowBossPopup(boss, {line.type});
}

void RenderDebugPanel() {
    Gui::Label("Boss quotes");
    for (const Shared<BossTierData>& group : BossDatabase::All()) {
        if (!Foldout(Format("{0} T{1}:", group->CarClass, group->Tier),
                     Format("{0}_{1}", group->CarClass, group->Tier)))
            continue;
        int number = 0;
        for (const Shared<BossData>& boss : group->Bosses) {
            // The number rises even when DrawLines draws nothing, so it stays the boss's place in
            // the tier: if the second has no lines, the rows read 1 and 3.
            DrawLines(boss, Format("    Boss {0}:", ++number), {"Race Start", QuoteType::RaceStart},
                      {"Boss Won", QuoteType::RaceWon}, {"Boss Lost", QuoteType::RaceLost});
            DrawLines(boss, Format("    Superboost T{0}:", group->Tier),
                      {"Superboost Start", QuoteType::SuperboostRaceStart},
                      {"Superboost Won", QuoteType::SuperboostRaceWon},
                      {"Superboost Lost", QuoteType::SuperboostRaceLost});
        }
    }
    if (Gui::Button("End of Campaign", Width(180))) Navigation::OpenPopup(PopupNames::EndOfCampaignPopup);
}

[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Bosses", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
