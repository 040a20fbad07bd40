// The staged shots of photo mode: a ring of set-ups, each with car nodes and a camera of its own.
#pragma once

#include "game/hub/hub.h"

namespace torvex::game {

class PhotoSetup : public Component {
    REGISTERED(PhotoSetup)
public:
    Hub::CarNodeSet CarNodes;
    Ref<game::HubCamera> HubCamera;      // orbits the selected car
    Ref<game::PhotoCamera> PhotoCamera;  // stands still; used without an orbit camera

    void SetupCamera();

private:
    std::optional<Vector3> m_initialPosition;  // of the orbit camera, once it has been staged
};

class HubPhotoSetup : public Component {
    REGISTERED(HubPhotoSetup)
public:
    int SetupAmount() const { return static_cast<int>(m_photoSetupArray.size()); }

    void EnablePhotoSetup();  // with the first one
    void ToNextPhotoSetup() { ChangePhotoSetup(m_currentPhotoSetupIndex + 1); }
    void ToPrevPhotoSetup() { ChangePhotoSetup(m_currentPhotoSetupIndex - 1); }
    void SetPhotoHubCameraControls(bool isEnabled);
    void DisablePhotoSetup();

private:
    void ChangePhotoSetup(int index);

    std::vector<Ref<PhotoSetup>> m_photoSetupArray;
    int m_currentPhotoSetupIndex = 0;
};

}  // namespace torvex::game
