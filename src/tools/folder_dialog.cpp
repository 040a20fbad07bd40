/*
 * Lets a developer walk through the folders, one list at a time, until a button passes the shown
 * folder or none to Answer. Only one dialog asks at a time, and an empty callback marks it as
 * answered.
 */
#include "tools/folder_dialog.h"

#include "engine/devgui/debug_panel.h"
#include "engine/devgui/debuggable_class.h"
#include "engine/devgui/pages.h"
#include "engine/engine.h"

namespace torvex::game {

namespace fs = std::filesystem;

DESCRIBE(FolderDialog, Component) { DEVELOPER_PAGE("Folders"); }

void FolderDialog::Open(const std::string& title, const std::string& startFolder, Callback callback) {
    // The old dialog is answered before the new one opens the panel, as its answer closes it.
    if (const Ref<FolderDialog> open = First<FolderDialog>()) open->Answer(std::nullopt);

    const Ref<FolderDialog> dialog = Node::Make("Folder Dialog")->Add<FolderDialog>();
    dialog->m_title = title;
    dialog->m_callback = std::move(callback);
    std::error_code error;
    dialog->List(startFolder.empty() ? fs::current_path(error) : fs::path(startFolder));
    DeveloperPanel::Open("Folders");
}

void FolderDialog::List(const fs::path& folder) {
    m_folder = folder;
    m_subfolders.clear();
    std::error_code error;  // a folder that can't be read looks empty
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        // An entry that can't be examined is left out, and the listing goes on.
        std::error_code unknown;
        if (entry->is_directory(unknown) && !name.starts_with('.')) m_subfolders.push_back(name);
    }
    std::ranges::sort(m_subfolders);
}

void FolderDialog::OnDeveloperPage() {
    if (!m_callback) return;  // answered, and gone with the next frame
    DebuggableClassRenderer::DrawHeader(m_title);
    Gui::Label(m_folder.string());
    {
        const GuiHorizontal row(GuiAlign::Left);
        if (Gui::Button("Open this folder")) return Answer(m_folder.string());
        if (Gui::Button("Cancel")) return Answer(std::nullopt);
    }
    // Noted until the loop is over, since List empties the names it runs through.
    std::optional<fs::path> next;
    if (m_folder.has_relative_path() && Gui::Button("..")) next = m_folder.parent_path();
    for (const std::string& name : m_subfolders)
        if (Gui::Button(name)) next = m_folder / name;
    if (next) List(*next);
}

void FolderDialog::Answer(const std::optional<std::string>& folder) {
    // Emptied before the call, so that the callback can open the next dialog without being called
    // again by it.
    const Callback callback = std::exchange(m_callback, nullptr);
    Destroy(GetNode());
    DebugPanel::Close();
    if (callback) callback(folder);
}

}  // namespace torvex::game
