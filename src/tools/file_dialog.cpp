/*
 * Keeps one dialog open at a time, as a component on a node of its own, and draws it as a page of
 * the debug panel. Open lists the first folder; after that each drawing of the page also reads its
 * buttons, which either list another folder or end in Answer. The callback doubles as the state:
 * it is set while the question is open and null once it is answered.
 */
#include "tools/file_dialog.h"

#include "engine/devgui/debug_panel.h"
#include "engine/devgui/debuggable_class.h"
#include "engine/devgui/pages.h"
#include "engine/engine.h"

namespace torvex::game {

namespace fs = std::filesystem;

DESCRIBE(FileDialog, Component) { DEVELOPER_PAGE("Files"); }

void FileDialog::OpenFolder(const std::string& title, const std::string& startFolder, Callback callback) {
    Open(Purpose::OpenFolder, title, startFolder, "", std::move(callback));
}

void FileDialog::OpenFile(const std::string& title, const std::string& startFolder,
                          const std::string& extension, Callback callback) {
    Open(Purpose::OpenFile, title, startFolder, extension, std::move(callback));
}

void FileDialog::SaveFile(const std::string& title, const std::string& startFolder,
                          const std::string& defaultName, const std::string& extension, Callback callback) {
    // The default name comes without its extension, which DrawAnswers adds: "level" and "json"
    // give "level.json".
    Open(Purpose::SaveFile, title, startFolder, extension, std::move(callback))->m_name = defaultName;
}

Ref<FileDialog> FileDialog::Open(Purpose purpose, const std::string& title, const std::string& startFolder,
                                 const std::string& extension, Callback callback) {
    // This has to come first, because Answer closes the panel that is opened below.
    if (const Ref<FileDialog> open = First<FileDialog>()) open->Answer(std::nullopt);

    const Ref<FileDialog> dialog = Node::Make("File Dialog")->Add<FileDialog>();
    dialog->m_purpose = purpose;
    dialog->m_title = title;
    // The dot is put in front because extension() in List returns it too.
    dialog->m_extension = "." + extension;
    dialog->m_callback = std::move(callback);
    std::error_code error;
    dialog->List(startFolder.empty() ? fs::current_path(error) : fs::path(startFolder));
    DeveloperPanel::Open("Files");
    return dialog;
}

void FileDialog::List(const fs::path& folder) {
    m_folder = folder;
    m_subfolders.clear();
    m_files.clear();
    std::error_code error;  // a folder that can't be read looks empty
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename().string();
        // Kept apart from the loop's own error, so that one entry that can't be examined doesn't
        // end the listing.
        std::error_code unknown;
        if (name.starts_with('.')) continue;
        // Folders are sorted out first, so one called "old.json" is still a folder to enter.
        if (entry->is_directory(unknown))
            m_subfolders.push_back(name);
        else if (m_purpose != Purpose::OpenFolder && entry->path().extension() == m_extension)
            m_files.push_back(name);
    }
    std::ranges::sort(m_subfolders);
    std::ranges::sort(m_files);
}

void FileDialog::OnDeveloperPage() {
    if (!m_callback) return;  // answered, and gone with the next frame
    DebuggableClassRenderer::DrawHeader(m_title);
    Gui::Label(m_folder.string());
    DrawAnswers();
    if (!m_callback) return;

    // List clears the names that the loop below goes through, so the folder is only noted here and
    // listed afterwards.
    std::optional<fs::path> next;
    // A root has no relative part and gets no way up.
    if (m_folder.has_relative_path() && Gui::Button("..")) next = m_folder.parent_path();
    for (const std::string& name : m_subfolders)
        if (Gui::Button(name + "/")) next = m_folder / name;
    if (next) List(*next);
}

void FileDialog::DrawAnswers() {
    std::optional<std::string> chosen;
    bool isCancelled = false;
    if (m_purpose == Purpose::SaveFile) m_name = Gui::TextField(m_name);
    {
        const GuiHorizontal row(GuiAlign::Left);
        if (m_purpose == Purpose::OpenFolder && Gui::Button("Open this folder")) chosen = m_folder.string();
        if (m_purpose == Purpose::SaveFile) {
            // A name, not a path: the folder is the one that is shown.
            const std::string file = fs::path(m_name).filename().string() + m_extension;
            const bool exists = std::ranges::find(m_files, file) != m_files.end();
            // With an empty name only the extension is left, and the button is disabled.
            const GuiEnable hasName(file != m_extension);
            if (Gui::Button(exists ? "Replace" : "Save")) chosen = (m_folder / file).string();
        }
        isCancelled = Gui::Button("Cancel");
    }
    for (const std::string& name : m_files) {
        if (!Gui::Button(name)) continue;
        // When saving, a click on a file only takes over its name, without the extension that is
        // added again: "level.json" gives "level".
        if (m_purpose == Purpose::OpenFile)
            chosen = (m_folder / name).string();
        else
            m_name = fs::path(name).stem().string();
    }
    if (chosen || isCancelled) Answer(chosen);
}

void FileDialog::Answer(const std::optional<std::string>& path) {
    // The callback is taken out first, so a second Answer before the node is gone calls nothing.
    // It runs last because it may open another dialog, whose panel would otherwise be closed here.
    const Callback callback = std::exchange(m_callback, nullptr);
    Destroy(GetNode());
    DebugPanel::Close();
    if (callback) callback(path);
}

}  // namespace torvex::game
