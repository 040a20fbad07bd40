#include "platform/services/support.h"

#include "core/files.h"
#include "core/list.h"
#include "engine/store/data_folder.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

DESCRIBE(VantorSupport, Component) {}

void VantorSupport::ShowFAQQuestion(const std::string& id) {
    if (!VantorBackend::Get()->HasClient()) return;
    WriteReport();
    VantorCore::ShowWebPage(VantorBackend::Get()->Client().Host() + "pages/" + id);
}

void VantorSupport::LeaveBreadcrumb(const std::string& text) {
    constexpr size_t kMost = 100;
    m_breadcrumbs.push_back(text);
    if (m_breadcrumbs.size() > kMost) m_breadcrumbs.pop_front();
}

void VantorSupport::WriteReport() {
    std::map<std::string, std::string> facts;
    std::vector<std::string> tags;
    UpdateMetadata(facts, tags);

    std::string report = "Version: " + VantorCore::GetBundleVersion() + "\n";
    for (const auto& [name, value] : facts) report += name + ": " + value + "\n";
    report += "Tags: " + Join(tags, ", ") + "\n\n";
    for (const std::string& breadcrumb : m_breadcrumbs) report += breadcrumb + "\n";
    ReplaceFile(DataFolder() + "/" + kReportFile, report, FileAccess::OwnerOnly);
}

}  // namespace torvex::game
