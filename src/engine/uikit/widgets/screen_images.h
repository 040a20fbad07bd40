// The cache of the large images that screens load by name: cars, bosses, event art. One load serves all who ask.
// Images are released in groups when the screens that needed them close. Screens use it through ScreenImageLoader.
#pragma once

#include "engine/object/component.h"
#include "engine/uikit/sprite.h"

namespace torvex {

class AsyncLoadDelegate;

// What an image is used for; combined with a bar.
ENUM(ScreenImageFlags, int32_t, None = 0, Car = 1, Map = 2, Boss = 4, Race = 8, Shop = 16, Reward = 32,
     Upgrades = 64, Inventory = 128, Resources = 256, Customisation = 512, Fusion = 1024, Event = 2048,
     PvG = 4096, Misc = 8192, Club = 16384, TorvexPass = 32768)
constexpr ScreenImageFlags operator|(ScreenImageFlags a, ScreenImageFlags b) {
    return static_cast<ScreenImageFlags>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}

constexpr ScreenImageFlags operator&(ScreenImageFlags a, ScreenImageFlags b) {
    return static_cast<ScreenImageFlags>(static_cast<int32_t>(a) & static_cast<int32_t>(b));
}
constexpr ScreenImageFlags operator~(ScreenImageFlags flags) {
    return static_cast<ScreenImageFlags>(~static_cast<int32_t>(flags));
}

class ScreenImages : public Component {
    REGISTERED(ScreenImages)
public:
    // Who asks, and what it wants to hear. Nothing is called once it has died or deregistered.
    struct Request {
        Ref<Object> requester;
        ScreenImageFlags ImageFlags = ScreenImageFlags::None;
        std::function<void(const Shared<Sprite>&)> ImageLoadedAction;  // inside the request when it is cached
        std::function<void()> ImageReleasedAction, ImageLoadFailedAction;
    };

    // An image in memory. Whoever still needs it while its group is released changes its flags.
    struct CachedEntry {
        Shared<Sprite> Image;
        ScreenImageFlags ImageFlags = ScreenImageFlags::None;
        DateTime ImageLoadedDateTime, ImageRequestedDateTime;
        std::vector<Request> users;  // who hears of its release; each once

        void AddImageFlags(ScreenImageFlags flags) { ImageFlags = ImageFlags | flags; }
        void RemoveImageFlags(ScreenImageFlags flags) { ImageFlags = ImageFlags & ~flags; }
        bool HasImageFlags(ScreenImageFlags flags) const { return (ImageFlags & flags) == flags; }
        void AddImageReleasedAction(const Request& request);
        void RemoveImageReleasedAction(const Ref<Object>& requester);
    };
    CachedEntry* FindCachedImage(const std::string& key);  // none when it isn't loaded

    static bool Exists() { return static_cast<bool>(s_instance); }
    static const Ref<ScreenImages>& Get() { return s_instance; }

    // A key is a file name without folder and extension: that of a sprite, or of a texture.
    void ResourcesLoad(const std::string& key, Request request);
    // From an http or https address, or from "file://" and a path in the data folder.
    void WWWLoad(const std::string& key, const std::string& address, Request request);
    void DeregisterImageActions(const std::string& key, const Ref<Object>& requester);
    // For a file that was written anew: whoever shows the old image gets this one. Nothing happens when none is loaded.
    void ReplaceCachedImage(const std::string& key, const Pixels& image);

    // With unload, the memory of all that nobody uses any more is freed at once.
    bool ClearCachedImage(const std::string& key);
    void ClearAllCachedEntries(bool unload) { ClearAllCachedEntriesForFlags(ScreenImageFlags::None, unload); }
    void ClearAllCachedEntriesForFlags(ScreenImageFlags flags, bool unload);  // those that have all the flags

    // A screen marks its visit, and afterwards releases what was first requested during it.
    void SetCachedEntriesMarkerStartDateTime();   // the first call counts
    void SetCachedEntriesMarkerFinishDateTime();  // the last call counts
    void ClearAllCachedEntriesRequestedDuringDateTimeMarkers(bool unload);

    void OnCreate() override { s_instance = this; }
    void OnDestroy() override { ClearAllCachedEntries(true); }
    void OnDeveloperPage() override { RenderDebugPanel(); }

private:
    struct PendingEntry {
        Request request;
        DateTime ImageRequestedDateTime;
    };

    bool NeedsLoad(const std::string& key, Request request);
    void LoadLocalFile(const std::string& key, const std::string& path);
    void Finish(const std::string& key, const Shared<Sprite>& image);
    void ClearWhere(const std::function<bool(const CachedEntry&)>& isCleared, bool unload);
    bool IsMarked(const CachedEntry& entry) const;
    AsyncLoadDelegate& Loader();
    DateTime Now();
    void RenderDebugPanel();

    static inline Ref<ScreenImages> s_instance;
    Ref<AsyncLoadDelegate> m_loader;  // the game's shared one; without it the cache adds its own
    std::map<std::string, std::vector<PendingEntry>> m_pendingEntries;
    std::map<std::string, CachedEntry> m_cachedEntries;
    std::optional<DateTime> m_cachedEntriesMarkerStartDateTime, m_cachedEntriesMarkerFinishDateTime;
    DateTime m_lastTime;
};

}  // namespace torvex
