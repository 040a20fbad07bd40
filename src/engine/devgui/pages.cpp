/*
 * Gathers debug pages by title and turns each title into one section of the debug panel. Functions
 * given to AddPage wait in a table; when the panel is created, their titles are merged with those
 * of the component types, and the callbacks of a section share one Page. A Page draws its
 * functions first, then its living components. A new title must be added before Create to get a
 * section.
 */
#include "engine/devgui/pages.h"

#include "core/text.h"
#include "engine/app/app.h"
#include "engine/devgui/debug_overlay.h"
#include "engine/devgui/debug_panel.h"
#include "engine/devgui/debuggable_class.h"
#include "engine/devgui/gui_pass.h"
#include "engine/input/keys.h"
#include "engine/input/touches.h"

namespace torvex {
namespace {

// Built on first use, so AddPage works from the initialisers of static constants, in whatever
// order the sources are initialised.
std::multimap<std::string, void (*)()>& StaticPages() {
    static std::multimap<std::string, void (*)()> pages;
    return pages;
}

// The nearest type in the chain of bases wins, so a derived component can move to another page.
// Empty if none has a title.
const std::string& TitleOf(const Component& component) {
    const Type* type = &component.GetType();
    while (type->developerPage.empty() && type->base) type = type->base;
    return type->developerPage;
}

// All that is drawn under one title.
struct Page {
    std::string title;
    bool hasComponents;
    std::vector<Ref<Component>> instances;
    double nextLook = 0;  // real time

    void FindInstances() {
        if (!hasComponents) return;
        const auto isOurs = [this](Component& one) {
            return one.Takes(Component::kDeveloperPage) && TitleOf(one) == title;
        };
        const std::vector<Component*> found = ComponentsThat(isOurs, Inactive::Skip);
        instances = {found.begin(), found.end()};
    }

    DebugSection::Info GetInfo() {
        // A title with static pages shows no count, even if components share it.
        if (StaticPages().contains(title)) return {};
        if (std::ranges::any_of(instances, &Ref<Component>::HasDied)) FindInstances();  // a change of scene
        return {Item(std::ssize(instances), "instance"), !instances.empty()};
    }

    void Render() {
        if (instances.empty() && Clock::RealTime() >= nextLook) {  // they may be made while the page is open
            FindInstances();
            nextLook = Clock::RealTime() + 0.5;
        }
        for (auto [page, end] = StaticPages().equal_range(title); page != end; ++page) page->second();
        // Goes through a copy, so that the list may be replaced while a component draws; one that
        // has died is skipped.
        for (const Ref<Component>& component : std::vector(instances))
            if (component) component->OnDeveloperPage();
    }
};

void RegisterPages() {
    std::map<std::string, bool> hasComponents;
    for (const auto& [title, draw] : StaticPages()) hasComponents[title] = false;
    // Replaces the false from above where a title has both kinds of page.
    for (const Type* type : AllTypes())
        if (!type->developerPage.empty()) hasComponents[type->developerPage] = true;

    for (const auto& [title, has] : hasComponents) {
        const auto page = std::make_shared<Page>(Page{title, has});
        DebugPanel::RegisterSection({.Name = title,
                                     .Render = [page] { page->Render(); },
                                     .GetInfo = [page] { return page->GetInfo(); },
                                     .FindInstancesAction = [page] { page->FindInstances(); }});
    }
}

}  // namespace

bool DeveloperPanel::AddPage(std::string_view title, void (*draw)()) {
    StaticPages().emplace(title, draw);
    return true;
}

void DeveloperPanel::Create() {
    if (DebugPanel::Instance()) return;
    DebugPanel::Create();
    DebugOverlay::Create();
    RegisterPages();
    DebuggableClassRenderer::InitialiseDebugPanel();
}

void DeveloperPanel::OpenByKey() {
    // The initialiser runs once, so further calls add no second listener, which would toggle the
    // panel back on the same key press.
    [[maybe_unused]] static const bool isListening = [] {
        Touches::All();  // sampled first
        App::On(FrameStep::Outside, 0, [] {
            if (!Keys::IsPressed(kKey)) return;
            Create();
            DebugPanel::IsOpen() ? DebugPanel::Close() : DebugPanel::Open();
        });
        return true;
    }();
}

void DeveloperPanel::Open(const std::string& page) {
    Create();
    if (const Ref<DebugPanel>& panel = DebugPanel::Instance())
        for (const std::string& name : Split(page, ',')) panel->ShowSection(name);
}

bool DeveloperPanel::IsTyping() {
    return DebugPanel::Instance() && DebugPanel::Instance()->IsEnabled() && GuiPass::IsTyping();
}

}  // namespace torvex
