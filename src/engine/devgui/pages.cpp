#include "engine/devgui/pages.h"

#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/devgui/gui_pass.h"
#include "engine/input/keys.h"
#include "engine/uikit/canvas.h"

namespace torvex {
namespace {

constexpr int kOrder = 32000;  // over every screen
constexpr float kMargin = 8, kWidth = 760, kTitlesWidth = 190;
constexpr float kLeastHeight = 640;  // units; a sharper screen shows them two or three pixels large
constexpr GuiStyle kPanel{.background = {0.086f, 0.078f, 0.059f, 0.94f}, .padding = {12, 12}};

Ref<DeveloperPanel> g_panel;

std::multimap<std::string, std::function<void()>>& AddedPages() {
    static std::multimap<std::string, std::function<void()>> pages;
    return pages;
}

const std::string& TitleOf(const Component& component) {
    const Type* type = &component.GetType();
    while (type->developerPage.empty() && type->base) type = type->base;
    return type->developerPage;
}

std::vector<Ref<Component>> ComponentsWithPages() {
    const auto hasPage = [](Component& one) {
        return one.Takes(Component::kDeveloperPage) && !TitleOf(one).empty();
    };
    const std::vector<Component*> found = ComponentsThat(hasPage, Inactive::Skip);
    return {found.begin(), found.end()};
}

}  // namespace

DESCRIBE(DeveloperPanel, Graphic) {}

bool DeveloperPanel::AddPage(std::string title, std::function<void()> draw) {
    AddedPages().emplace(std::move(title), std::move(draw));
    return true;
}

std::vector<std::string> DeveloperPanel::Titles() {
    std::vector<std::string> titles;
    for (const auto& [title, draw] : AddedPages()) titles.push_back(title);
    for (const Ref<Component>& component : ComponentsWithPages()) titles.push_back(TitleOf(*component));
    std::sort(titles.begin(), titles.end());
    titles.erase(std::unique(titles.begin(), titles.end()), titles.end());
    return titles;
}

void DeveloperPanel::OpenByKey() {
    [[maybe_unused]] static const bool isListening = [] {
        Touches::All();  // sampled first
        App::On(FrameStep::Outside, 0, [] {
            if (Keys::IsPressed(kKey)) IsOpen() ? Close() : Open();
        });
        return true;
    }();
}

void DeveloperPanel::Open(const std::string& page) {
    if (!g_panel) {
        const Ref<Node> node = Node::Make("Developer panel");
        node->KeepAcrossScenes();
        const Ref<Canvas> canvas = node->Add<Canvas>();
        canvas->m_order = kOrder;
        canvas->m_referenceResolution = Vector2(0);
        const Ref<Node> sheet = Node::Make("Pages", node);
        sheet->Add<Rectangle>()->pivot = {0, 1};
        g_panel = sheet->Add<DeveloperPanel>();
        g_panel->SetRaycastTarget(true);
    }
    g_panel->GetNode()->Parent()->SetActive(true);
    if (!page.empty()) g_panel->m_page = page;
}

void DeveloperPanel::Close() {
    if (g_panel) g_panel->GetNode()->Parent()->SetActive(false);
}
bool DeveloperPanel::IsOpen() { return g_panel && g_panel->IsActiveAndEnabled(); }
bool DeveloperPanel::IsTyping() { return IsOpen() && GuiPass::IsTyping(); }

void DeveloperPanel::OnUpdate() {
    const float scale = GetCanvas()->m_scale = std::max(std::floor(Display::Size().y / kLeastHeight), 1.0f);
    const Touch* touch = m_finger ? Touches::Find(*m_finger) : nullptr;
    if (!touch) m_finger.reset();
    const Vector2 pixel = touch ? touch->position : Touches::Pointer();
    const GuiPass::Input input{
        Display::Size() / scale, Vector2(pixel.x, Display::Size().y - pixel.y) / scale,
        touch && touch->phase != TouchPhase::Ended && touch->phase != TouchPhase::Cancelled,
        std::exchange(m_wheel, 0)};
    GuiPass::Run(input, Covered(), [this] { DrawPanel(); });
    Redraw();
}

Box DeveloperPanel::Covered() const {
    const Vector2 screen = Display::Size() / GetCanvas()->m_scale;
    return {Vector2(kMargin), {std::min(kWidth, screen.x - kMargin), screen.y - kMargin}};
}
bool DeveloperPanel::IsHit(const Vector2& point) const { return Covered().Holds({point.x, -point.y}); }

void DeveloperPanel::DrawPanel() {
    const GuiHorizontal panel(kPanel, Height(Covered().Size().y));
    const std::string shown = m_page;
    std::string chosen = shown;
    {
        const auto list = m_titleScroll.Container(Width(kTitlesWidth));
        const std::vector<std::string> titles = Titles();
        const int before = static_cast<int>(std::find(titles.begin(), titles.end(), shown) - titles.begin());
        if (const int now = Gui::SelectionGrid(before, titles, 1); now != before)
            chosen = titles[static_cast<size_t>(now)];
    }
    const GuiVertical page;
    {
        const GuiHorizontal header;
        Gui::Label(shown.empty() ? "Developer pages" : shown, GuiStyle::kTitle);
        if (Gui::Button("Close panel", ExpandWidth(false))) Close();
    }
    DrawPage();
    if (chosen == shown) return;
    m_page = chosen;
    m_pageScroll.SetPosition(Vector2(0));
}

// A page that throws ends there; the others are drawn.
void DeveloperPanel::DrawPage() {
    const auto view = m_pageScroll.Container();
    for (auto [page, end] = AddedPages().equal_range(m_page); page != end; ++page) {
        const GuiVertical column;
        Guard(nullptr, "a developer page", page->second);
    }
    for (const Ref<Component>& component : ComponentsWithPages()) {
        if (!component || TitleOf(*component) != m_page) continue;
        const GuiVertical column;
        Guard(component.Get(), "OnDeveloperPage", [&] { component->OnDeveloperPage(); });
    }
}

void DeveloperPanel::Draw(UiMesh& mesh, const Box&, const UiPixels&) {
    GuiPass::Draw(mesh);
    for (UiVertex& vertex : mesh.vertices) {
        vertex.position.y = -vertex.position.y;
        vertex.clip = {vertex.clip.x, -vertex.clip.w, vertex.clip.z, -vertex.clip.y};
    }
}

}  // namespace torvex
