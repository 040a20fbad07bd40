// The help desk. Its articles are web pages of the backend. What it should know of a player who asks for help goes into
// a file in the data folder, which he can send along.
#pragma once

#include <deque>

#include "core/signal.h"
#include "platform/service.h"

namespace torvex::game {

class VantorSupport : public VantorSingleton<VantorSupport> {
    REGISTERED(VantorSupport)
public:
    static constexpr const char *kReportFile = "support.txt", *kAllQuestions = "support";

    void ShowFAQ() { ShowFAQQuestion(kAllQuestions); }
    void ShowFAQQuestion(const std::string& id);
    void LeaveBreadcrumb(const std::string& text);  // what the player just did; only the latest are kept

    Signal<std::map<std::string, std::string>&, std::vector<std::string>&> UpdateMetadata;  // facts and tags

private:
    void WriteReport();

    std::deque<std::string> m_breadcrumbs;
};

}  // namespace torvex::game
