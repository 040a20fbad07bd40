/*
 * Loads images by key and keeps them until they are released by key, by flags or by the time of
 * their first request. NeedsLoad answers from the cache or queues the request, and only the first
 * in a queue starts a load; resource, web and file loads then all end in Finish, which caches the
 * sprite and tells those who wait. Callbacks may call back into the cache, so its maps are brought
 * in order before they run, and no entry is used after a callback without being looked up again.
 * The maps have no lock, which is why the worker posts its result to the main thread.
 */
#include "engine/uikit/widgets/screen_images.h"

#include <filesystem>

#include "core/files.h"
#include "core/time_text.h"
#include "engine/app/main_thread.h"
#include "engine/devgui/gui.h"
#include "engine/resource/async_load.h"
#include "engine/store/data_folder.h"

namespace torvex {
namespace {

constexpr std::string_view kFileScheme = "file://";

// A missing texture and a placeholder both give no sprite, which Finish treats as a failed load.
Shared<Sprite> SpriteOf(const std::string& key, const Shared<Texture>& texture) {
    if (!texture || texture->m_isPlaceholder) return nullptr;
    texture->m_repeats = false;
    const Shared<Sprite> sprite = Sprite::Of(texture);
    sprite->SetName(key);
    return sprite;
}

// None for bytes that are no image.
Shared<Texture> Decode(const std::string& key, std::string_view bytes) {
    try {
        const Shared<Texture> texture = Make<Texture>(ReadPng(bytes));
        texture->SetName(key);
        return texture;
    } catch (const ContentError& error) {
        Debug::LogWarning("The image {0} can't be shown: {1}", key, error.what());
        return nullptr;
    }
}

bool IsInDataFolder(const std::string& path) {
    namespace fs = std::filesystem;
    const fs::path relative =
        fs::path(path).lexically_normal().lexically_relative(fs::path(DataFolder()).lexically_normal());
    return !relative.empty() && *relative.begin() != "..";
}

}  // namespace

DESCRIBE(ScreenImages, Component) {
    FIELDS(m_loader);
    DEVELOPER_PAGE("Screen Images");
}

// ---------------------------------------------------------------- loading

void ScreenImages::ResourcesLoad(const std::string& key, Request request) {
    if (!NeedsLoad(key, std::move(request))) return;

    // A sprite asset is loaded at once, but its texture, the large part, comes asynchronously
    // under the texture's own name. Without a sprite asset the key itself names the texture.
    const bool isSprite = !Resources::PathOf(Sprite::kFolder, key).empty();
    const Shared<Sprite> sprite = isSprite ? Resources::Load<Sprite>(key) : nullptr;
    Loader().LoadResource<Texture>(
        sprite ? sprite->texture.Name() : key,
        [self = Ref(this), key, sprite](const Shared<Texture>& texture) {
            // The sprite asset is used only when its texture really arrived. Otherwise SpriteOf
            // wraps the texture in a new sprite, or returns none if there is no usable texture.
            const bool isSpriteLoaded = sprite && texture && !texture->m_isPlaceholder && sprite->texture;
            if (self) self->Finish(key, isSpriteLoaded ? sprite : SpriteOf(key, texture));
        });
}

void ScreenImages::WWWLoad(const std::string& key, const std::string& address, Request request) {
    if (!NeedsLoad(key, std::move(request))) return;
    if (address.starts_with(kFileScheme)) return LoadLocalFile(key, address.substr(kFileScheme.size()));

    Loader().LoadWWW(address, [self = Ref(this), key](const HttpResponse* response) {
        if (self) self->Finish(key, SpriteOf(key, response ? Decode(key, response->body) : nullptr));
    });
}

// Addresses also come from the backend, so they reach only the game's own files.
void ScreenImages::LoadLocalFile(const std::string& key, const std::string& path) {
    // Reading and decoding run on a worker, while the sprite is made and Finish runs on the main
    // thread. The folder check is done in the capture, before the worker starts. A refused path
    // and an unreadable file both reach Decode as empty bytes. The hold is passed on to the posted
    // step, so it lasts until Finish is done.
    Workers::Run([self = Ref(this), key, path, isAllowed = IsInDataFolder(path), hold = Clock::Hold()] {
        Shared<Texture> texture = Decode(key, isAllowed ? ReadFile(path).value_or("") : "");
        MainThread::Post([self, key, texture = std::move(texture), hold] {
            if (self) self->Finish(key, SpriteOf(key, texture));
        });
    });
}

// Serves the request from the cache, or lets it wait. True for the first one that waits.
bool ScreenImages::NeedsLoad(const std::string& key, Request request) {
    if (CachedEntry* const cached = FindCachedImage(key)) {
        cached->AddImageFlags(request.ImageFlags);
        cached->AddImageReleasedAction(request);
        // The callback gets its own share of the image, because it may release the entry that
        // cached points to. Nothing touches cached after this line.
        if (request.ImageLoadedAction) request.ImageLoadedAction(Shared(cached->Image));
        return false;
    }
    // Without a callback nobody would hear of the result, so nothing is loaded.
    if (!request.ImageLoadedAction && !request.ImageReleasedAction && !request.ImageLoadFailedAction)
        return false;

    // Tested before the next line creates the list. A key whose requesters have all deregistered
    // still counts as pending, so a new request joins the running load instead of starting a
    // second one.
    const bool isFirst = !m_pendingEntries.contains(key);
    m_pendingEntries[key].push_back({std::move(request), Now()});
    return isFirst;
}

// A callback may ask for the image again, release it or deregister another requester. So the cache is in order
// before the first one is called, and is asked again before each further one.
void ScreenImages::Finish(const std::string& key, const Shared<Sprite>& image) {
    // The list is taken out and its key erased before any callback, so a callback that asks again
    // after a failure starts a new load.
    const std::vector<PendingEntry> waiting = std::exchange(m_pendingEntries[key], {});
    m_pendingEntries.erase(key);
    if (!image) {
        for (const auto& [request, time] : waiting)
            if (request.requester && request.ImageLoadFailedAction)
                Guard(request.requester.Get(), "a failed image", request.ImageLoadFailedAction);
        return;
    }

    CachedEntry& entry = m_cachedEntries[key];
    entry.Image = image;
    entry.ImageLoadedDateTime = Now();
    // The time of the first waiting request decides whether the image belongs to a marked visit,
    // not the time at which the load ended. If nobody waits any more, the load time stands in.
    entry.ImageRequestedDateTime =
        waiting.empty() ? entry.ImageLoadedDateTime : waiting.front().ImageRequestedDateTime;
    for (const PendingEntry& pending : waiting) {
        entry.AddImageFlags(pending.request.ImageFlags);
        entry.AddImageReleasedAction(pending.request);
    }

    for (const auto& [request, time] : waiting) {
        const CachedEntry* const cached = FindCachedImage(key);
        if (!cached) return;
        const std::vector<Request>& users = cached->users;
        // A requester that an earlier callback deregistered is no longer among the users and is
        // skipped. One that waited twice hears of the load twice, but is a user only once.
        const bool isWanted = request.requester &&
                              std::ranges::find(users, request.requester, &Request::requester) != users.end();
        if (isWanted && request.ImageLoadedAction)
            Guard(request.requester.Get(), "a loaded image", [&] { request.ImageLoadedAction(image); });
    }
}

void ScreenImages::ReplaceCachedImage(const std::string& key, const Pixels& image) {
    CachedEntry* const cached = FindCachedImage(key);
    if (!cached) return;
    const Shared<Texture> texture = Make<Texture>(image);
    texture->SetName(key);
    const Shared<Sprite> sprite = cached->Image = SpriteOf(key, texture);
    // Runs over a copy of the users, since a callback may deregister one or release the whole
    // entry. Flags and times of the entry stay as they were.
    for (const Request& user : std::vector(cached->users))
        if (user.requester && user.ImageLoadedAction)
            Guard(user.requester.Get(), "a newer image", [&] { user.ImageLoadedAction(sprite); });
}

ScreenImages::CachedEntry* ScreenImages::FindCachedImage(const std::string& key) {
    const auto cached = m_cachedEntries.find(key);
    return cached == m_cachedEntries.end() ? nullptr : &cached->second;
}

void ScreenImages::CachedEntry::AddImageReleasedAction(const Request& request) {
    // Removing first keeps one request for each requester, the latest, and also drops users that
    // have died.
    RemoveImageReleasedAction(request.requester);
    users.push_back(request);
}

void ScreenImages::CachedEntry::RemoveImageReleasedAction(const Ref<Object>& requester) {
    std::erase_if(users, [&](const Request& user) { return !user.requester || user.requester == requester; });
}

// The load goes on; its image is then cached without a user.
void ScreenImages::DeregisterImageActions(const std::string& key, const Ref<Object>& requester) {
    if (const auto pending = m_pendingEntries.find(key); pending != m_pendingEntries.end())
        std::erase_if(pending->second,
                      [&](const PendingEntry& entry) { return entry.request.requester == requester; });
    if (CachedEntry* const cached = FindCachedImage(key)) cached->RemoveImageReleasedAction(requester);
}

AsyncLoadDelegate& ScreenImages::Loader() {
    if (!m_loader) m_loader = GetNode()->Add<AsyncLoadDelegate>();
    return *m_loader;
}

// Never the same twice, so that the requests and markers of one frame have an order.
DateTime ScreenImages::Now() { return m_lastTime = std::max(Clock::UtcNow(), m_lastTime + Duration(1)); }

// ---------------------------------------------------------------- releasing

bool ScreenImages::ClearCachedImage(const std::string& key) {
    // The entry leaves the map before the callbacks run, so one that asks for the image again
    // starts a new load. The extracted node keeps the image and the users alive until the function
    // returns.
    const auto released = m_cachedEntries.extract(key);
    if (!released) return false;
    for (const Request& user : released.mapped().users)
        if (user.requester && user.ImageReleasedAction)
            Guard(user.requester.Get(), "a released image", user.ImageReleasedAction);
    return true;
}

void ScreenImages::ClearWhere(const std::function<bool(const CachedEntry&)>& isCleared, bool unload) {
    // The keys are collected first, because callbacks may change the map during the loop. A key
    // that has gone by its turn is passed over by ClearCachedImage.
    std::vector<std::string> keys;
    for (const auto& [key, entry] : m_cachedEntries)
        if (isCleared(entry)) keys.push_back(key);
    for (const std::string& key : keys) ClearCachedImage(key);
    if (unload) Resources::UnloadUnused();
}

void ScreenImages::ClearAllCachedEntriesForFlags(ScreenImageFlags flags, bool unload) {
    // An entry needs all the given flags: for Car | Map, which is 3, one with Car alone stays (1 &
    // 3 is 1) and one with Car, Map and Shop goes (19 & 3 is 3). None matches each entry, as any
    // flags & 0 is 0.
    ClearWhere([flags](const CachedEntry& entry) { return entry.HasImageFlags(flags); }, unload);
    if (flags == ScreenImageFlags::None)  // nothing is left of a marked visit
        m_cachedEntriesMarkerStartDateTime = m_cachedEntriesMarkerFinishDateTime = std::nullopt;
}

void ScreenImages::SetCachedEntriesMarkerStartDateTime() {
    // A start that is already set stays until the marked entries or all entries are cleared.
    if (!m_cachedEntriesMarkerStartDateTime) m_cachedEntriesMarkerStartDateTime = Now();
}

void ScreenImages::SetCachedEntriesMarkerFinishDateTime() { m_cachedEntriesMarkerFinishDateTime = Now(); }

void ScreenImages::ClearAllCachedEntriesRequestedDuringDateTimeMarkers(bool unload) {
    if (!m_cachedEntriesMarkerStartDateTime) return;
    if (!m_cachedEntriesMarkerFinishDateTime)
        return Debug::LogWarning(
            "ClearAllCachedEntriesRequestedDuringDateTimeMarkers - No finish DateTime marker set.");
    ClearWhere([this](const CachedEntry& entry) { return IsMarked(entry); }, unload);
    m_cachedEntriesMarkerStartDateTime = m_cachedEntriesMarkerFinishDateTime = std::nullopt;
}

// Needs a start marker. Without a finish the visit is still open, which only the developer page
// asks about. With start 10 and finish 20, an image first requested at 15 is marked; one first
// requested at 5 and asked for again at 15 is not, since a cached entry keeps its time.
bool ScreenImages::IsMarked(const CachedEntry& entry) const {
    const std::optional<DateTime>& finish = m_cachedEntriesMarkerFinishDateTime;
    return entry.ImageRequestedDateTime > *m_cachedEntriesMarkerStartDateTime &&
           (!finish || entry.ImageRequestedDateTime < *finish);
}

// ---------------------------------------------------------------- the developer page

void ScreenImages::RenderDebugPanel() {
    if (Gui::Button("Reset")) ClearAllCachedEntries(true);
    if (m_cachedEntriesMarkerStartDateTime) {
        const std::optional<DateTime>& finish = m_cachedEntriesMarkerFinishDateTime;
        Gui::Label("Cached entries start marker: True");
        Gui::Label("Cached entries finish marker: " + (finish ? Format("{0:u}", *finish) : "NOT YET SET"));
    }
    for (const auto& [name, number] : DescribeEnum(ScreenImageFlags()).Members()) {
        std::vector<std::string> lines;
        for (const auto& [key, entry] : m_cachedEntries) {
            // An entry with several flags is listed under each of them. None is skipped, because
            // HasImageFlags would hold for each entry.
            if (number == 0 || !entry.HasImageFlags(static_cast<ScreenImageFlags>(number))) continue;
            const char* mark = !m_cachedEntriesMarkerStartDateTime ? ""
                               : IsMarked(entry)                   ? " - M(Y)"
                                                                   : " - M(N)";
            // Now can run ahead of the clock to keep its times distinct, so a negative age is
            // shown as zero.
            const Duration age = std::max(Clock::UtcNow() - entry.ImageLoadedDateTime, Duration());
            lines.push_back(Format("\t{0} - L:{1}{2}", key, Format(age), mark));
        }
        if (!lines.empty()) Gui::Label(Format("{0} - {1}", name, lines.size()));
        for (const std::string& line : lines) Gui::Label(line);
    }
}

}  // namespace torvex
