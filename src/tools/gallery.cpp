// Fills the galleries of controls and text styles (./play --scene Gallery) and of the kit (--scene KitGallery).
#include "engine/engine.h"
#include "engine/uikit/control.h"
#include "engine/uikit/label.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

// Fills a list with sample standings when it is created: m_rows copies of the "GalleryRow" prefab
// under m_content, numbered from 1.
class GalleryList : public Component {
    REGISTERED(GalleryList)
public:
    void OnCreate() override {
        constexpr const char* kDrivers[] = {"Inés Marañón", "Björn Åkesson",  "Maximiliane von Oberweißbach",
                                            "Łucja Wróbel", "João Conceição", "Ömer Çağlar",
                                            "Мирон Ветров", "Zoë Lefèvre"};
        for (int place = 1; place <= m_rows; ++place) {
            const Ref<Node> row = Instantiate("GalleryRow", m_content);
            row->SetName(std::to_string(place));
            // Finds a label by the name of its node within this row, so the prefab has to keep the
            // nodes "Place", "Name" and "Score".
            const auto write = [&](const char* label, std::string text) {
                SetText(row->FindNode(label)->Find<Label>(), std::move(text));
            };
            write("Place", std::to_string(place));
            // The names start over after the eighth: place 9 gives index 8 % 8 = 0, the first name
            // again.
            write("Name", kDrivers[static_cast<size_t>(place - 1) % std::size(kDrivers)]);
            // Scores fall with the place: 48000 / 4 = 12000 for the first, 48000 / 203 = 236 for
            // place 200.
            write("Score", FormatAmount(48'000 / (place + 3)));
        }
    }

private:
    Ref<Node> m_content;
    int m_rows = 200;
};
DESCRIBE(GalleryList, Component) { FIELDS(m_content, m_rows); }

// Sets what only code can set.
class KitGallery : public Component {
    REGISTERED(KitGallery)
public:
    void OnStart() override {
        Palette::Create(Resources::Load<Palette>("Palette"));
        SpritesPalette::Create(Resources::Load<SpritesPalette>("SpritesPalette"));
        SetWaiting(m_waitingButton, true);
        // One long and one short countdown: 9 days and 4 hours, and 12 and a half minutes. The
        // scene has to list at least two, since at() throws beyond the end.
        m_countdowns.at(0)->SetEnd(Clock::UtcNow().AddSeconds(220 * 3600));
        m_countdowns.at(1)->SetEnd(Clock::UtcNow().AddSeconds(750));
        m_price->Show(Currency::Type::Cash, 18'500);
        m_storePrice->ShowPrice("$9.99");
        // Three tiles in three states: open, claimed and locked. Fewer than three in the scene
        // would make at() throw.
        m_rewards.at(0)->Show(Currency::Type::Cash, 18'500);
        m_rewards.at(1)->ShowExperience(240);
        m_rewards.at(1)->SetClaimed(true);
        m_rewards.at(2)->Show(Currency::Type::GoldKey, 1);
        m_rewards.at(2)->SetLocked(true);
    }

private:
    Ref<Control> m_waitingButton;
    std::vector<Ref<Countdown>> m_countdowns;
    Ref<Amount> m_price, m_storePrice;
    std::vector<Ref<RewardTile>> m_rewards;
};
DESCRIBE(KitGallery, Component) { FIELDS(m_waitingButton, m_countdowns, m_price, m_storePrice, m_rewards); }

}  // namespace torvex::game
