// Dresses any car in anything that fits it:
//     ./play --scene CarCustomisationEditor --size 2048x1280
// CarCustomisationCaptures photographs it.
#pragma once

#include "engine/object/event_subscriber.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisation.h"

namespace torvex {
class Label;
class VantorButton;
class VantorDropdown;
class VantorSlider;
}  // namespace torvex

namespace torvex::game {

class CarCustomisationEditor : public EventSubscriber {
    REGISTERED(CarCustomisationEditor)
public:
    bool IsInitialised() const { return m_initialised; }

    // ---- cars, and the looks that they come with
    const Ref<CarController>& Car() const { return m_car; }
    std::string GetCarName() const;  // that of the look, where it can't be changed
    void NextCar() { OnCarDropdownChanged(m_carIndex + 1); }
    void PrevCar() { OnCarDropdownChanged(m_carIndex - 1); }
    void OnCarDropdownChanged(int32_t index);
    void OnCarSelectorPressed();
    void NextVariant() { SelectVariant(m_variantIndex + 1); }
    void PrevVariant() { SelectVariant(m_variantIndex - 1); }

    // ---- what it wears; the last record has no next one
    template <class Item>
    using Records = std::vector<Shared<Item>>;

    bool CanChangeLook() const { return m_initialised && m_variantIndex == 0; }
    const CarCustomisationOptions& Options() const { return m_carCustomisationOptions; }
    const Shared<CarCustomisationRecords>& Worn() const { return m_carCustomisation->Records(); }
    void Wear(const Shared<CarCustomisationRecords>& records);
    void NextColour();
    void PreviousColour();
    void NextDecal();
    void PreviousDecal();
    void NextCaliperColour();
    void PreviousCaliperColour();
    void NextWheelColour();
    void PreviousWheelColour();
    void RandomCustomisation();
    void ResetCustomisation();
    // For its pictures: degrees, and metres that the body is raised.
    void SetSteering(float angle);
    void SetRideHeight(float raised);

    // ---- how it is seen
    void NextCamera() { StepCamera(1); }
    void PrevCamera() { StepCamera(-1); }
    void SetLowerLod() { SetLod(1); }
    void SetHigherLod() { SetLod(-1); }  // the next car is built in it
    const std::vector<Ref<Camera>>& CaptureCameras() const { return m_captureCameras; }  // one for each angle
    void SetCamera(int angle);
    void SetCamera(const Ref<Camera>& cameraToCopy) const;

    void OnCreate() override;
    void OnStart() override { Start(Initialise()); }

protected:
    void Subscribe() override;

private:
    Routine Initialise();
    void SelectCar(int index);
    void SelectVariant(int index);
    void BuildCar(const Shared<CarVariant>& variant);
    void OnCarCustomisationChanged(const Value& payload);
    float RaisedBy() const;

    template <class Item>
    void StepRecord(Shared<Item> CarCustomisationRecords::*slot, const Records<Item>& records, int by,
                    const Shared<Item>& whenEmpty);
    template <class Item>
    void StepRecord(Shared<Item> CarCustomisationRecords::*slot, const Records<Item>& records, int by);
    void StepCamera(int by);
    void SetLod(int by);
    void UpdateUI();

    Ref<Node> m_carNode;       // the stage
    Ref<Camera> m_mainCamera;  // it looks as the chosen one of the others does
    std::vector<Ref<Camera>> m_captureCameras;

    // ---- controls; any may be missing
    Ref<VantorButton> m_prevCarButton, m_nextCarButton, m_prevVariantButton, m_nextVariantButton,
        m_randomCustomisationButton, m_lowerLodButton, m_higherLodButton;
    Ref<VantorDropdown> m_carDropDown;
    Ref<Node> m_customisationPanel, m_rideHeightsPanel;  // for looks that can be changed
    Ref<VantorSlider> m_steeringSlider, m_rideHeightSlider;
    Ref<Label> m_noCustomisationAvailableText, m_variantText, m_lodText;
    Ref<Label> m_colourText, m_decalText, m_caliperColourText, m_wheelColourText;

    std::vector<Shared<CarData>> m_validCars;
    int m_carIndex = -1;
    std::vector<Shared<CarVariant>> m_carVariants;  // the one that can be changed comes first
    int m_variantIndex = 0;
    Ref<CarController> m_car;
    float m_standingHeight = 0;  // of the car's node, on its own wheels
    CarCustomisationOptions m_carCustomisationOptions;
    Shared<CarCustomisation> m_carCustomisation;
    int m_currentCameraIdx = 0;
    bool m_initialised = false;
};

}  // namespace torvex::game
