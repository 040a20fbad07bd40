// Asks a developer for a file or folder of this computer, on a page of the debug panel.
#pragma once

#include <filesystem>

#include "engine/object/component.h"

namespace torvex::game {

class FileDialog : public Component {
    REGISTERED(FileDialog)
public:
    // What was chosen, or none when the developer cancels.
    using Callback = std::function<void(const std::optional<std::string>& path)>;
    // Without a folder to start in, they start in the current one. A dialog that is still open is cancelled.
    // Extensions have no dot.
    static void OpenFolder(const std::string& title, const std::string& startFolder, Callback callback);
    static void OpenFile(const std::string& title, const std::string& startFolder,
                         const std::string& extension, Callback callback);
    static void SaveFile(const std::string& title, const std::string& startFolder,
                         const std::string& defaultName, const std::string& extension, Callback callback);

    void OnDeveloperPage() override;

private:
    enum class Purpose : uint8_t { OpenFolder, OpenFile, SaveFile };
    static Ref<FileDialog> Open(Purpose purpose, const std::string& title, const std::string& startFolder,
                                const std::string& extension, Callback callback);
    void List(const std::filesystem::path& folder);
    void DrawAnswers();
    void Answer(const std::optional<std::string>& path);

    Purpose m_purpose = Purpose::OpenFolder;
    std::string m_title, m_extension;
    std::string m_name;  // of the file to save
    std::filesystem::path m_folder;
    std::vector<std::string> m_subfolders, m_files;
    Callback m_callback;
};

}  // namespace torvex::game
