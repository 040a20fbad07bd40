// Handles navigation events (navigation.h routes them): loads, stacks and closes screens, popups and overlays.
//
// There is one current screen, and each remembers where it was opened from. Popups lie over it, overlays come along.
// A template loads once; its instance is then opened and closed until somebody destroys it.
#pragma once

#include "engine/object/event_subscriber.h"
#include "engine/uikit/screens/screen_resource.h"

namespace torvex {

class VantorScreenManager : public EventSubscriber {
    REGISTERED(VantorScreenManager)
public:
    // ---- one number for each name: screens first, then popups, then overlays. None has -1.
    static int EnumToResourceIndex(ScreenNames name);
    static int EnumToResourceIndex(PopupNames name);
    static int EnumToResourceIndex(OverlayNames name);
    static Value ResourceIndexToEnum(int index);
    static bool IsScreen(int index);
    static bool IsPopup(int index);
    static bool IsOverlay(int index);

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

    // ---- what there is; a name that nobody has asked for yet counts as not loaded
    const Ref<VantorScreenBase>& CurrentScreen() const { return m_currentScreen; }
    const Ref<VantorScreenBase>& PreviousScreen() const { return m_previousScreen; }
    Ref<VantorScreenBase> GetScreenInstance(ScreenNames name) const { return InstanceOf(name); }
    Ref<VantorScreenBase> GetPopupInstance(PopupNames name) const { return InstanceOf(name); }
    Ref<VantorScreenBase> GetOverlayInstance(OverlayNames name) const { return InstanceOf(name); }
    const ScreenResource* GetScreenResource(ScreenNames name) const { return ResourceOf(name); }
    const ScreenResource* GetPopupResource(PopupNames name) const { return ResourceOf(name); }
    const ScreenResource* GetOverlayResource(OverlayNames name) const { return ResourceOf(name); }
    void KeepAcrossScenes(ScreenNames name);  // from now on, as if its template list said m_prewarm
    bool IsScreenInstanceLoaded(ScreenNames name) const { return static_cast<bool>(InstanceOf(name)); }
    bool IsPopupInstanceLoaded(PopupNames name) const { return static_cast<bool>(InstanceOf(name)); }
    bool IsOverlayInstanceLoaded(OverlayNames name) const { return static_cast<bool>(InstanceOf(name)); }
    bool IsScreenOpen(ScreenNames name) const { return IsOpen(InstanceOf(name)); }
    bool IsPopupOpen(PopupNames name) const { return IsOpen(InstanceOf(name)); }
    bool IsOverlayOpen(OverlayNames name) const { return IsOpen(InstanceOf(name)); }
    bool IsAnyScreenOpen() const;
    bool IsAnyPopupOpen() const;
    bool IsAnyOverlayOpen() const;
    bool AllAssetsLoaded() const { return m_awaitingLoadQueue.empty() && m_loadingQueue.empty(); }

    // All that could be shown, asked for or not.
    std::vector<const ScreenResource*> AllResources() const;
    static ScreenResource::ABGroup ABTestingGroup() { return ScreenResource::ABTestingGroup(); }

    virtual bool IsBackButtonAllowed() const { return m_isBackButtonAllowed; }
    // One above the highest order of all others that are shown; -1 when there is none.
    int GetHighestSortingOrderExcludingScreen(const Ref<VantorScreenBase>& screen) const;

protected:
    void Subscribe() override;
    // Lists every name that there is, in its order. Entries of the template keep their settings.
    void ListAllNames();
    virtual void DisplaySettings();  // at the start
    virtual void DestroyScreen(ScreenResource& resource);

private:
    static constexpr int k_minPopupSorting = 5, k_maxImmediateLoads = 5;
    static constexpr const char* k_abGroupKey = "UIABTestGroup";

    // ---- moves (screen_manager.cpp)
    void GoToScreen(const Value& payload);
    void OpenPopup(const Value& payload);
    void OpenOverlay(const Value& payload);
    void CloseAllPopups();
    void CloseUnusedOverlays(const Value& payload);
    void Back();
    bool LeadsBackTo(ScreenNames target) const;
    void RaycastAndBack();
    void ScreenOpened(const Value& payload);
    void RefreshContent(const Value& payload);
    void DestroyAll(std::vector<ScreenResource>& resources, bool keepsPrewarmed = false);
    void ReadBackKey();

    template <class Name>
    const ScreenResource* ResourceOf(Name name) const {
        ScreenResource* const* known = m_dict.Find(EnumToResourceIndex(name));
        return known ? *known : nullptr;
    }
    template <class Name>
    Ref<VantorScreenBase> InstanceOf(Name name) const {
        return ResourceOf(name) ? ResourceOf(name)->Instance() : nullptr;
    }
    static bool IsOpen(const Ref<VantorScreenBase>& instance) { return instance && instance->IsOpen(); }
    template <class Name>
    void CloseIfOpen(Name name) {
        const Ref<VantorScreenBase> instance = InstanceOf(name);
        if (IsOpen(instance)) instance->Close();
        if (!instance) ForgetOpening(EnumToResourceIndex(name));
    }
    std::vector<Ref<VantorScreenBase>> Instances() const;  // a copy, since opening and closing change them

    // ---- depth (screen_manager.cpp)
    void RaycastPopupSortingOrder(VantorScreenBase& popup) const;
    void CheckForScreenCollision(VantorScreenBase& opened);
    static void LogScreenCollision(const std::string& moved, const std::string& other);

    // ---- loading (screen_loading.cpp)
    void Init(std::vector<ScreenResource>& resources);  // asks for those that are to be ready from the start
    ScreenResource* FindScreenResource(int index);      // none, with an error, for a name that can't be shown
    void AddToLoadingQueue(ScreenResource& resource, bool open, const Value& payload, bool isForward,
                           bool isImmediate);
    ScreenResourceRequest* FindRequest(int index);  // waiting or loading
    void ForgetOpening(int index);                  // of one that still loads
    void LoadNextAsync();
    Routine LoadWithTextures(std::string path, Answer<Shared<Template>> answer);
    void ProcessLoadingQueues();
    void PrefabLoaded(const Template& prefab, const ScreenResourceRequest& request);
    void Present(VantorScreenBase& instance, const ScreenResourceRequest& request);
    void LoadFailed(const ScreenResourceRequest& request);
    void Prewarm(const Value& payload);
    std::vector<ScreenResource>& ArrayOf(int index);
    static void ListAll(const EnumDescription& names, std::vector<ScreenResource>& resources);

    // ---- set in the template
    std::vector<ScreenResource> m_screens, m_popups, m_overlays;
    int m_maxActiveLoads = k_maxImmediateLoads;
    bool m_isBackButtonAllowed = true;
    bool m_useExtraChecks = true;  // a resource must also have the name of its number; only for developers

    OrderedMap<int, ScreenResource*> m_dict;  // all that were asked for, by their index
    std::vector<ScreenResourceRequest> m_awaitingLoadQueue, m_loadingQueue;
    Ref<VantorScreenBase> m_currentScreen, m_previousScreen;
    ScreenNames m_wantedScreen =
        ScreenNames::None;          // the last one that was asked for; an earlier one comes too late
    bool m_collisionSwitch = true;  // which of two screens on the same depth moves next
    std::vector<Ref<VantorScreenBase>> m_askedForBack;  // by the press that is being answered
};

}  // namespace torvex
