// Fills the list of the gallery, which shows every control and style of text: ./play --scene Gallery
#include "engine/engine.h"
#include "engine/uikit/label.h"

namespace torvex::game {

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
            const auto write = [&](const char* label, std::string text) {
                SetText(row->FindNode(label)->Find<Label>(), std::move(text));
            };
            write("Place", std::to_string(place));
            write("Name", kDrivers[static_cast<size_t>(place - 1) % std::size(kDrivers)]);
            write("Score", Format("{0:#,##0}", 48'000 / (place + 3)));
        }
    }

private:
    Ref<Node> m_content;
    int m_rows = 200;
};
DESCRIBE(GalleryList, Component) { FIELDS(m_content, m_rows); }

}  // namespace torvex::game
