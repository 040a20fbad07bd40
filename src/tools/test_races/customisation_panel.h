// How the player's car looks in the test race: as it can be met in races, or in a paint of its own.
#pragma once

#include "engine/uikit/widgets/wrappers.h"
#include "game/customisation/car_customisation.h"

namespace torvex::game {

class TestRaceCustomizationPanel : public Component {
    REGISTERED(TestRaceCustomizationPanel)
public:
    using EditCallback = std::function<void(const Shared<CarVariant>&)>;

    void Setup(EditCallback editCallback) { m_editCallback = std::move(editCallback); }
    void RefreshData(const Shared<CarData>& car, const Shared<CarVariant>& look);  // none for a custom look

    void OnCarVariantSelected(int32_t index);
    void OnCarBodyPaintSelected(int32_t index);

private:
    void MakeCustomLook();
    void ShowPaints();

    Ref<VantorDropdown> m_carVariantDropdown;  // "Custom", then the looks
    Ref<Node> m_customizationPanel;            // only for a custom look
    Ref<VantorDropdown> m_bodyColorDropdown;

    Shared<CarData> m_selectedCarData;
    std::vector<Shared<CarVariant>> m_looks;
    std::vector<Shared<CarPaintRecord>> m_bodyPaints;
    Shared<CarCustomisation> m_carCustomisation;  // the custom look; none while another is chosen
    EditCallback m_editCallback;
};

}  // namespace torvex::game
