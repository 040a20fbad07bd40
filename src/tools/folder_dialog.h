// Asks a developer for a folder of this computer, on a page of the debug panel.
#pragma once

#include <filesystem>

#include "engine/object/component.h"

namespace torvex::game {

class FolderDialog : public Component {
    REGISTERED(FolderDialog)
public:
    // One folder, or none when the developer cancels.
    using Callback = std::function<void(const std::optional<std::string>& folder)>;
    // Without a folder to start in, it starts in the current one. A dialog that is still open is cancelled.
    static void Open(const std::string& title, const std::string& startFolder, Callback callback);

    void OnDeveloperPage() override;

private:
    void List(const std::filesystem::path& folder);
    void Answer(const std::optional<std::string>& folder);

    std::string m_title;
    std::filesystem::path m_folder;
    std::vector<std::string> m_subfolders;
    Callback m_callback;
};

}  // namespace torvex::game
