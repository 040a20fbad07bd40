// How templates become instances: a few loads at a time, in the order of the requests.
#include "engine/app/app.h"
#include "engine/render/renderer.h"
#include "engine/resource/preload.h"
#include "engine/store/preferences.h"
#include "engine/uikit/screens/screen_manager.h"
#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {

DESCRIBE_VALUE(ScreenResource) {
    FIELDS(m_id, m_prefabPath, m_prewarm, m_resourceIndex, m_enableABTesting, m_abTests);
}
DESCRIBE_VALUE(ScreenResource::ScreenResourceAB) { FIELDS(m_abGroup, m_prefabPath); }

const std::string& ScreenResource::PrefabPath() const {
    // The first test of the player's group with a path of its own wins. A group without a test, or
    // with an empty path, falls back to the common template.
    if (EnableABTesting() && m_abGroup != ABGroup::None)
        for (const ScreenResourceAB& test : ABTests())
            if (test.m_abGroup == m_abGroup && !test.m_prefabPath.empty()) return test.m_prefabPath;
    return m_prefabPath;
}

namespace {

// The number of a name, whichever kind it is of; -1 for none.
std::optional<int> IndexOf(const Value& name) {
    if (const auto screen = name.If<ScreenNames>()) return VantorScreenManager::EnumToResourceIndex(*screen);
    if (const auto popup = name.If<PopupNames>()) return VantorScreenManager::EnumToResourceIndex(*popup);
    if (const auto overlay = name.If<OverlayNames>())
        return VantorScreenManager::EnumToResourceIndex(*overlay);
    return std::nullopt;
}
std::optional<int> IndexOf(const std::string& name) {
    // The kinds are tried in this order, so a name that stood in two of the enums would count as a
    // screen before a popup, and as a popup before an overlay.
    if (const auto screen = TryParse<ScreenNames>(name)) return IndexOf(Value(*screen));
    if (const auto popup = TryParse<PopupNames>(name)) return IndexOf(Value(*popup));
    if (const auto overlay = TryParse<OverlayNames>(name)) return IndexOf(Value(*overlay));
    return std::nullopt;
}
std::string NameOfIndex(int index) {
    const Value name = VantorScreenManager::ResourceIndexToEnum(index);
    return *name.GetShape()->enumeration->NameOf(name.GetShape()->number(name.Data()));
}
// "Car Screen" is CarScreen.
bool IsSameName(std::string id, const std::string& name) {
    std::erase(id, ' ');
    // The characters are compared as unsigned char because tolower is undefined for negative
    // values other than EOF, which a plain char can hold.
    return std::ranges::equal(
        id, name, [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); });
}

}  // namespace

void VantorScreenManager::OnCreate() {
    for (auto* resources : {&m_screens, &m_popups, &m_overlays})
        for (ScreenResource& resource : *resources) {
            // An entry without a path takes its id as the path, provided that a template of that
            // name is found in the folder.
            if (resource.m_prefabPath.empty() && !Resources::PathOf(Template::kFolder, resource.m_id).empty())
                resource.m_prefabPath = resource.m_id;
            if (resource.m_resourceIndex >= 0) continue;
            const auto index = IndexOf(resource.m_id);
            if (!index) Debug::LogError("There is no screen, popup or overlay called {0}", resource.m_id);
            // An entry with an unknown name keeps -1, which FindScreenResource passes over, so it
            // can't be mistaken for another.
            resource.m_resourceIndex = index.value_or(-1);
        }
    EventSubscriber::OnCreate();
}

void VantorScreenManager::ListAllNames() {
    ListAll(DescribeEnum(ScreenNames()), m_screens);
    ListAll(DescribeEnum(PopupNames()), m_popups);
    ListAll(DescribeEnum(OverlayNames()), m_overlays);
}

// Rebuilds a list in the order of the enum. Known entries keep their settings, new names get an
// empty entry, and entries whose name has left the enum are dropped: with the names A and B, a
// list of B and C becomes an empty A and the old B.
void VantorScreenManager::ListAll(const EnumDescription& names, std::vector<ScreenResource>& resources) {
    std::vector<ScreenResource> all;
    for (const auto& [name, number] : names.Members()) {
        if (number == 0) continue;  // None
        const auto listed = std::ranges::find(resources, name, &ScreenResource::m_id);
        all.push_back(listed == resources.end() ? ScreenResource() : *listed);
        all.back().m_id = name;
    }
    resources = std::move(all);
}

void VantorScreenManager::OnStart() {
    // The group must be set before Init, because PrefabPath is read as a request enters the queue.
    // Without a stored setting it is 0.
    ScreenResource::SetABTestingGroup(
        static_cast<ScreenResource::ABGroup>(Preferences::Setting(k_abGroupKey).If<int32_t>().value_or(0)));
    m_useExtraChecks = m_useExtraChecks && Debug::isDebugBuild;
    DisplaySettings();
    // The queue is served from the front, so the order here is the order of loading: overlays,
    // then screens, then popups.
    for (auto* resources : {&m_overlays, &m_screens, &m_popups}) Init(*resources);
    LoadNextAsync();
}

// What it still waited for will never come.
void VantorScreenManager::OnDestroy() {
    if (!AllAssetsLoaded()) GestureController::SetWaitingForScreens(false);
    EventSubscriber::OnDestroy();
}

void VantorScreenManager::DisplaySettings() { App::SetTargetFrameRate(60); }

void VantorScreenManager::Init(std::vector<ScreenResource>& resources) {
    for (ScreenResource& resource : resources) {
        if (!resource.m_prewarm) continue;
        if (!IndexOf(resource.m_id))
            return Debug::LogError("Unable to prewarm screen: {0} because the enum is undefined!",
                                   resource.m_id);
        AddToLoadingQueue(resource, false, {}, true, false);
    }
}

// The pointers lead into the three vectors and hold until one of these is rebuilt or grows, as in
// ListAll.
std::vector<const ScreenResource*> VantorScreenManager::AllResources() const {
    std::vector<const ScreenResource*> all;
    for (const auto* resources : {&m_screens, &m_popups, &m_overlays})
        for (const ScreenResource& resource : *resources) all.push_back(&resource);
    return all;
}

std::vector<ScreenResource>& VantorScreenManager::ArrayOf(int index) {
    return IsOverlay(index) ? m_overlays : IsPopup(index) ? m_popups : m_screens;
}

// Gives null, with a message in the log, both for an index that isn't listed and for an entry
// without a template. In the first case the log has an error, in the second a warning.
ScreenResource* VantorScreenManager::FindScreenResource(int index) {
    for (ScreenResource& resource : ArrayOf(index)) {
        if (index < 0 || resource.m_resourceIndex != index) continue;
        if (m_useExtraChecks && !IsSameName(resource.m_id, NameOfIndex(index))) continue;
        if (!resource.PrefabPath().empty()) return &resource;
        Debug::LogWarning("{0} has no template yet", resource.m_id);
        return nullptr;
    }
    Debug::LogError(
        "VantorScreenManager: <b>{0}</b> not found! Try to validate and rebuild enums\nThe expected resource "
        "index is <b>{1}</b>",
        NameOfIndex(index), index);
    return nullptr;
}

void VantorScreenManager::KeepAcrossScenes(ScreenNames name) {
    // m_dict holds what has been queued and neither failed nor been destroyed since. For a screen
    // outside it this call does nothing.
    if (ScreenResource* const* known = m_dict.Find(EnumToResourceIndex(name))) (*known)->m_prewarm = true;
}

void VantorScreenManager::Prewarm(const Value& payload) {
    if (payload.IsNothing() || payload.GetShape()->kind != Shape::Kind::Enumeration)
        return Debug::LogError("Prewarm requires an enum as a parameter!");
    const auto index = IndexOf(payload);
    if (!index) return Debug::LogError("Prewarm enum type {0} not recognised!", payload.TypeName());
    ScreenResource* const resource = FindScreenResource(*index);
    // One that has its instance needs nothing more. One that is still in a queue isn't queued
    // twice, and since open is false its request stays as it is.
    if (resource && !resource->m_instance) AddToLoadingQueue(*resource, false, {}, true, false);
}

// ---------------------------------------------------------------- the queues

void VantorScreenManager::AddToLoadingQueue(ScreenResource& resource, bool open, const Value& payload,
                                            bool isForward, bool isImmediate) {
    const int index = resource.m_resourceIndex;
    // The dictionary keeps the address of the list's element, so the lists must not be reallocated
    // while it has entries.
    m_dict.Set(index, &resource);
    if (open) GestureController::SetWaitingForScreens(true);
    // One that was asked for and is in no queue has lost its instance, and loads again.
    ScreenResourceRequest* const request = resource.LoadRequested() ? FindRequest(index) : nullptr;
    resource.m_loadRequested = true;
    if (!request) {
        // The path is settled here: a change of the test group after this moves no request that is
        // already waiting.
        m_awaitingLoadQueue.push_back(
            {resource.PrefabPath(), index, open, payload, isForward, isImmediate, std::nullopt});
        return;
    }
    // It is on its way. Whoever first wants to see it decides how it opens, but an overlay shows the latest news: the
    // request that it was to cover may have failed meanwhile.
    const bool isNews = IsOverlay(index) && !payload.IsNothing();
    // Suppose a screen is being prewarmed and is then opened with payload P: the request takes P
    // and will open. A second opening with Q leaves P in place, but for an overlay Q replaces it.
    if (!open || (request->m_openOnLoad && !isNews)) return;
    request->m_openOnLoad = true;
    request->m_payload = payload;
    request->m_isForward = isForward;
    request->m_isImmediate = isImmediate;
}

// The pointer leads into a queue, so use it before anything is added to or taken from that queue.
ScreenResourceRequest* VantorScreenManager::FindRequest(int index) {
    for (auto* queue : {&m_awaitingLoadQueue, &m_loadingQueue})
        for (ScreenResourceRequest& request : *queue)
            if (request.m_resourceIndex == index) return &request;
    return nullptr;
}

void VantorScreenManager::ForgetOpening(int index) {
    // The load goes on. When it arrives, Present closes the instance at once, and it is ready for
    // the next time.
    if (ScreenResourceRequest* const request = FindRequest(index)) request->m_openOnLoad = false;
}

void VantorScreenManager::ProcessLoadingQueues() {
    // A load that is still running doesn't hold up those behind it. The index moves on only past
    // such a request, since erasing shifts the next one into its place: with A running and B and C
    // arrived, B is taken at 1, and then C at 1 too.
    for (size_t i = 0; i < m_loadingQueue.size();) {
        if (!m_loadingQueue[i].HasArrived()) {
            ++i;
            continue;
        }
        // The request is copied and leaves the queue before it is handled, because opening a
        // screen can run code that changes the queues and would leave a reference dangling.
        const ScreenResourceRequest request = m_loadingQueue[i];
        m_loadingQueue.erase(m_loadingQueue.begin() + static_cast<std::ptrdiff_t>(i));
        const Shared<Template>& prefab = request.m_asyncRequest->Get();
        // A screen that fails as it opens must not keep the others waiting, nor the gate shut.
        Guard(this, "opening a screen",
              [&] { prefab ? PrefabLoaded(*prefab, request) : LoadFailed(request); });
    }
    LoadNextAsync();
    if (AllAssetsLoaded()) GestureController::SetWaitingForScreens(false);
}

void VantorScreenManager::LoadNextAsync() {
    // With a limit of 2 and five requests waiting, two start and three wait until
    // ProcessLoadingQueues frees a place.
    while (!m_awaitingLoadQueue.empty() && std::ssize(m_loadingQueue) < m_maxActiveLoads) {
        ScreenResourceRequest request = std::move(m_awaitingLoadQueue.front());
        m_awaitingLoadQueue.erase(m_awaitingLoadQueue.begin());
        // The routine takes its answer by value, so it holds no reference into the request, which
        // is moved into the other queue below. Without a renderer the textures aren't preloaded.
        if (Renderer::IsRunning())
            Start(LoadWithTextures(request.m_path, request.m_asyncRequest.emplace()));
        else
            request.m_asyncRequest = LoadTemplate(request.m_path);
        m_loadingQueue.push_back(std::move(request));
    }
}

// An atlas takes longer than a frame to read, so it comes before the screen that shows its sprites.
Routine VantorScreenManager::LoadWithTextures(std::string path, Answer<Shared<Template>> answer) {
    co_await Preload(path);
    answer.Give(Resources::Load<Template>(path));
}

// ---------------------------------------------------------------- arrival

void VantorScreenManager::PrefabLoaded(const Template& prefab, const ScreenResourceRequest& request) {
    const int index = request.m_resourceIndex;
    const Ref<Node> node = Instantiate(prefab, GetNode());
    const Ref<VantorScreenBase> instance = node ? node->Find<VantorScreenBase>() : nullptr;
    if (!instance) {
        Debug::LogError("The template {0} has no screen on its top node and can't be shown", request.m_path);
        // The node is already in the scene under the manager, so a template without a screen has
        // to be removed again before the failure is handled.
        if (node) DestroyNow(node);
        return LoadFailed(request);
    }
    if (!node->IsActiveSelf()) {
        Debug::LogError("The template {0} is inactive. Activating it now is slow: leave it active.",
                        request.m_path);
        node->SetActive(true);
    }
    const Value name = ResourceIndexToEnum(index);
    if (const auto screen = name.If<ScreenNames>()) instance->SetName(*screen);
    if (const auto popup = name.If<PopupNames>()) instance->SetName(*popup);
    if (const auto overlay = name.If<OverlayNames>()) instance->SetName(*overlay);
    // The source is the screen that was current on arrival. It is set for screens and overlays on
    // a forward request; going back leaves it alone.
    if (m_currentScreen && !instance->IsPopup() && request.m_isForward) instance->SetSource(m_currentScreen);
    (*m_dict.Find(index))->m_instance = instance;
    Present(*instance, request);
}

void VantorScreenManager::Present(VantorScreenBase& instance, const ScreenResourceRequest& request) {
    if (instance.IsPopup()) instance.SetDefaultSorting(instance.GetLowestSortingOrder());
    const bool isScreen = !instance.IsPopup() && !instance.IsOverlay();
    // The player may have moved on during the load. If A and then B were asked for and B is the
    // wanted screen, A is closed as it arrives and stays loaded, while B opens. Popups and
    // overlays open whenever their request says so.
    if (!request.m_openOnLoad || (isScreen && instance.ScreenName() != m_wantedScreen)) {
        EventRouter::Route(VantorUIEventCode::ScreenCreated, Ref(&instance));
        return instance.CloseImmediate(false);
    }
    // The content goes in before the opening, so that the screen doesn't start its transition with
    // what the template held.
    instance.RefreshContent(request.m_payload);
    if (instance.IsPopup()) {
        RaycastPopupSortingOrder(instance);
    } else if (!instance.IsOverlay()) {
        CheckForScreenCollision(instance);
    }
    EventRouter::Route(VantorUIEventCode::ScreenCreated, Ref(&instance));
    if (request.m_isImmediate)
        instance.OpenImmediate(false);
    else
        instance.Open();
}

// The screen that was closed for it comes back, or the player would look at nothing.
void VantorScreenManager::LoadFailed(const ScreenResourceRequest& request) {
    if (ScreenResource* const* resource = m_dict.Find(request.m_resourceIndex)) {
        (*resource)->m_loadRequested = false;
        // With the flag cleared and the entry gone, the next request for it starts a fresh load.
        // The flag comes first, as it is reached through the entry.
        m_dict.Remove(request.m_resourceIndex);
    }
    // A failed prewarm, popup or overlay closed nothing for its sake, so the current screen is
    // left as it is.
    if (request.m_openOnLoad && IsScreen(request.m_resourceIndex) && m_currentScreen) m_currentScreen->Open();
}

void VantorScreenManager::DestroyScreen(ScreenResource& resource) {
    // What isn't in the dictionary was not requested or is already gone, so a second call does
    // nothing.
    if (!m_dict.Remove(resource.m_resourceIndex)) return;
    resource.m_loadRequested = false;
    const auto isForIt = [&](const ScreenResourceRequest& request) {
        return request.m_resourceIndex == resource.m_resourceIndex;
    };
    // The request may stand in either queue. A load that is already running isn't stopped here,
    // but with its request gone no one picks up the answer, and the screen doesn't appear after it
    // was destroyed.
    std::erase_if(m_awaitingLoadQueue, isForIt);
    std::erase_if(m_loadingQueue, isForIt);
    if (resource.m_instance) DestroyNow(resource.m_instance->GetNode());
    resource.m_instance = nullptr;
}

}  // namespace torvex
