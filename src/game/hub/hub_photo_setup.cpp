/*
 * Stages one photo set-up at a time: its car nodes become the hub's active ones, then its camera
 * takes over the view. An orbit camera is aimed at the selected car and starts from the same
 * remembered position each time, while a still one is adjusted to the screen. Leaving photo mode
 * gives the hub its default camera and nodes back.
 */
#include "game/hub/hub_photo_setup.h"

namespace torvex::game {

DESCRIBE(PhotoSetup, Component) { FIELDS(CarNodes, PhotoCamera, HubCamera); }
DESCRIBE(HubPhotoSetup, Component) { FIELDS(m_photoSetupArray); }

void PhotoSetup::SetupCamera() {
    Hub& hub = *Hub::Get();
    if (HubCamera) {
        hub.SetCurrentCamera(HubCamera->Find<VirtualCamera>());
        HubCamera->ControlsEnabled = true;
        HubCamera->SetVehicleHeight(hub.SelectedCarHeight());
        HubCamera->Target->SetPosition(hub.SelectedCarCentrePosition());
        HubCamera->Setup(m_initialPosition.value_or(HubCamera->GetNode()->Position()), 0);
        if (!m_initialPosition) m_initialPosition = HubCamera->GetNode()->Position();
    } else if (PhotoCamera) {
        PhotoCamera->AdjustForAspectRatio();
        hub.SetCurrentCamera(PhotoCamera->Camera());
    }
}

void HubPhotoSetup::EnablePhotoSetup() {
    GetNode()->SetActive(true);
    ChangePhotoSetup(0);
}

void HubPhotoSetup::ChangePhotoSetup(int index) {
    if (m_photoSetupArray.empty()) return;
    // Must come before the index changes, since it acts on the camera of the current set-up.
    SetPhotoHubCameraControls(false);
    // The ring closes at both ends: with three set-ups, -1 becomes 2 and 3 becomes 0.
    m_currentPhotoSetupIndex = index < 0 ? SetupAmount() - 1 : index % SetupAmount();
    PhotoSetup& setup = *m_photoSetupArray[m_currentPhotoSetupIndex];
    // The cars have to be on their new nodes before SetupCamera reads the selected car's position.
    Hub::Get()->SetActiveCarNodes(setup.CarNodes);
    setup.SetupCamera();
}

void HubPhotoSetup::SetPhotoHubCameraControls(bool isEnabled) {
    if (m_photoSetupArray.empty()) return;
    const Ref<HubCamera>& camera = m_photoSetupArray[m_currentPhotoSetupIndex]->HubCamera;
    if (!camera) return;
    camera->StopMoving();  // the photo shows what the player has framed
    camera->ControlsEnabled = isEnabled;
}

void HubPhotoSetup::DisablePhotoSetup() {
    Hub::Get()->SetDefaultCamera();
    Hub::Get()->SetDefaultCarNodes();
    GetNode()->SetActive(false);
}

}  // namespace torvex::game
