#include "engine/devgui/gui_pass.h"

#include <imgui/imgui.h>

#include "engine/app/clock.h"
#include "engine/devgui/gui.h"
#include "engine/input/keys.h"
#include "engine/object/object.h"
#include "engine/uikit/font.h"

namespace torvex {
namespace {

constexpr float kTextSize = 17;
constexpr std::pair<ImGuiKey, const char*> kEditingKeys[] = {
    {ImGuiKey_LeftArrow, "Left"}, {ImGuiKey_RightArrow, "Right"}, {ImGuiKey_Home, "Home"},
    {ImGuiKey_End, "End"},        {ImGuiKey_Delete, "Delete"},    {ImGuiKey_Backspace, "Backspace"},
    {ImGuiKey_Enter, "Return"}};

struct Library {
    ImFont *text = nullptr, *bold = nullptr;
    Shared<Texture> letters;

    Library() {
        ImGui::CreateContext();
        ImGuiIO& io = ImGui::GetIO();
        io.IniFilename = io.LogFilename = nullptr;
        for (const auto& [key, name] : kEditingKeys) io.KeyMap[key] = key;
        ImGui::GetStyle().FrameRounding = 4;
        text = AddFont("text");
        bold = AddFont("label");

        uint8_t* rgba = nullptr;
        int width = 0, height = 0;
        io.Fonts->GetTexDataAsRGBA32(&rgba, &width, &height);
        Pixels pixels(width, height);
        std::copy_n(rgba, pixels.rgba.size(), pixels.rgba.data());
        letters = Make<Texture>(std::move(pixels));
    }
    ~Library() { ImGui::DestroyContext(); }

    static ImFont* AddFont(const char* name) {
        static constexpr ImWchar kLatinAndCyrillic[] = {0x20, 0x17f, 0x400, 0x45f, 0x2010, 0x2026, 0};
        ImFontAtlas& atlas = *ImGui::GetIO().Fonts;
        const Shared<Font> font = Resources::Load<Font>(name);
        const FontFace* face = font ? font->MainFace() : nullptr;
        if (!face) return atlas.AddFontDefault();
        ImFontConfig config;
        config.FontDataOwnedByAtlas = false;
        config.OversampleH = 1;
        config.PixelSnapH = true;
        return atlas.AddFontFromMemoryTTF(const_cast<char*>(face->Bytes().data()),
                                          static_cast<int>(face->Bytes().size()), kTextSize, &config,
                                          kLatinAndCyrillic);
    }
};
Library& TheLibrary() {
    static Library library;
    return library;
}

bool g_isMeasuring = false;
std::vector<GuiEntry*> g_open;  // none for groups that weren't measured

void HandOver(const GuiPass::Input& input) {
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = {input.screen.x, input.screen.y};
    io.DeltaTime = std::max(Clock::UnscaledStep(), 1e-4f);
    io.MousePos = input.pointer ? ImVec2(input.pointer->x, input.pointer->y) : ImVec2(-FLT_MAX, -FLT_MAX);
    io.MouseDown[0] = input.isDown;
    io.MouseWheel = input.wheel;
    for (const auto& [key, name] : kEditingKeys)
        io.KeysDown[key] = Keys::IsDown(name) || Keys::IsPressed(name);
    io.AddInputCharactersUTF8(Keys::Typed().c_str());
}

void RunPass(bool isMeasuring, GuiEntry& top, const std::function<void()>& draw) {
    g_isMeasuring = isMeasuring;
    g_open = {&top};
    Guard(nullptr, "the developer panel", draw);
    g_open.clear();
}

}  // namespace

void GuiPass::Run(const Input& input, const Box& area, const std::function<void()>& draw) {
    TheLibrary();
    HandOver(input);
    ImGui::NewFrame();
    ImGui::SetNextWindowPos({0, 0});
    ImGui::SetNextWindowSize(ImGui::GetIO().DisplaySize);
    ImGui::Begin("Pages", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoMove |
                     ImGuiWindowFlags_NoScrollWithMouse | ImGuiWindowFlags_NoNav);

    GuiEntry top{GuiEntry::Kind::Column};
    RunPass(true, top, draw);
    LayOutGui(top, area.low, area.Size());
    Controls().clear();
    RunPass(false, top, draw);

    ImGui::End();
    ImGui::Render();
}

void GuiPass::Draw(UiMesh& mesh) {
    mesh.picture = TheLibrary().letters;
    const ImDrawData* data = ImGui::GetDrawData();
    for (int i = 0; data && i < data->CmdListsCount; ++i) {
        const ImDrawList& list = *data->CmdLists[i];
        const auto first = static_cast<uint32_t>(mesh.vertices.size());
        for (const ImDrawVert& vertex : list.VtxBuffer)
            mesh.vertices.push_back({.position = {vertex.pos.x, vertex.pos.y},
                                     .uv = {vertex.uv.x, vertex.uv.y},
                                     .colour = vertex.col});
        for (const ImDrawCmd& command : list.CmdBuffer)
            for (unsigned corner = 0; corner < command.ElemCount; ++corner) {
                mesh.corners.push_back(first + list.IdxBuffer[static_cast<int>(command.IdxOffset + corner)]);
                const ImVec4& clip = command.ClipRect;
                mesh.vertices[mesh.corners.back()].clip = {clip.x, clip.y, clip.z, clip.w};
            }
    }
}

std::vector<GuiPass::Shown>& GuiPass::Controls() {
    static std::vector<Shown> controls;
    return controls;
}

ImFont* GuiPass::FontOf(const GuiStyle& style) {
    return style.isBold ? TheLibrary().bold : TheLibrary().text;
}

Vector2 GuiPass::TextSize(std::string_view text, const GuiStyle& style, float wrapAt) {
    const ImFont& font = *FontOf(style);
    if (text.empty()) return {0, font.FontSize};
    const ImVec2 size = font.CalcTextSizeA(font.FontSize, FLT_MAX, std::max(wrapAt, 0.0f), text.data(),
                                           text.data() + text.size());
    return {std::ceil(size.x) + 1, size.y};
}

bool GuiPass::IsTyping() { return ImGui::GetCurrentContext() && ImGui::GetIO().WantTextInput; }
bool GuiPass::IsMeasuring() { return g_isMeasuring; }

const GuiEntry* GuiPass::OpenGroup() {
    if (g_open.empty()) throw Error("Controls of a developer page can only be drawn by the panel");
    return g_isMeasuring ? nullptr : g_open.back();
}
bool GuiPass::IsInRow() {
    return !g_open.empty() && g_open.back() && g_open.back()->kind == GuiEntry::Kind::Row;
}

const GuiEntry* GuiPass::Begin(GuiEntry entry) {
    const bool isGroup = entry.IsGroup();
    GuiEntry* found = nullptr;
    if (OpenGroup()) {
        GuiEntry& group = *g_open.back();
        if (group.next < group.children.size() && group.children[group.next].kind == entry.kind)
            found = &group.children[group.next++];
    } else if (g_isMeasuring) {
        found = &g_open.back()->children.emplace_back(std::move(entry));
    }
    if (isGroup) g_open.push_back(found);
    return g_isMeasuring ? nullptr : found;
}

void GuiPass::End() { g_open.pop_back(); }

}  // namespace torvex
