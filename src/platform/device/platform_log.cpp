/*
 * Hands the text or exception of the four log calls to VantorLog first and then to the listeners
 * of the matching signal, together with VantorLog's answer as a bool. Stack traces, failed asserts
 * and the verbose memory list are built on those calls, so they reach the same listeners. The
 * channel list is kept apart from this, in the VantorCore instance, and the log calls don't
 * consult it.
 */
#include "platform/device/platform_log.h"

#include "core/list.h"
#include "engine/render/texture.h"
#include "engine/resource/loaded.h"
#include "platform/device/vantor_core.h"
#include "platform/log/vantor_log.h"

namespace torvex::game {
namespace {

constexpr std::string_view k_sDefaultChannel = "Default";

}  // namespace

DESCRIBE_VALUE(LogChannel) { FIELDS(m_sName, m_bActive); }

void PlatformLog::Log(const std::string& text, Channels) {
    // Without a VantorLog the && stops early, and the listeners still get the line, with false.
    LogEvent(text, VantorLog::Exists() && VantorLog::Get()->Log("Log: ", text));
}
void PlatformLog::LogWarning(const std::string& text, Channels) {
    LogWarningEvent(text, VantorLog::Exists() && VantorLog::Get()->LogWarning("LogWarning: ", text));
}
void PlatformLog::LogError(const std::string& text, Channels) {
    LogErrorEvent(text, VantorLog::Exists() && VantorLog::Get()->LogError("LogError: ", text));
}

void PlatformLog::LogException(const std::exception& error, Channels) {
    const bool isWritten = VantorLog::Exists() && VantorLog::Get()->LogException(error);
    LogExceptionEvent(error, isWritten);
}

void PlatformLog::LogStackTrace(const std::string& title, Channels) {
    LogWarning(GetStackTrace(title, true));
}

// Cuts each call at its first parenthesis, so "Load(int)" becomes "Load"; a line without one stays
// whole. Without line breaks the calls end in ":::" and the first follows the title directly.
std::string PlatformLog::GetStackTrace(const std::string& title, bool withLineBreaks) {
    std::string text = title + (withLineBreaks && !title.empty() ? "\n" : "");
    for (const std::string& call : SplitLines(Callstack::Here().AsString()))
        text += call.substr(0, call.find('(')) + (withLineBreaks ? "\n" : ":::");
    return text;
}

// A failed condition leaves an error and then the stack as a warning; after that the caller simply
// goes on.
void PlatformLog::Assert(bool condition, const std::string& message) {
    if (condition) return;
    LogError("ASSERT failed: " + message);
    LogStackTrace("Stack Trace:");
}

void PlatformLog::MemLog(const std::string& message, bool isVerbose) {
    Debug::Log("MEMLOG {0} mem={1}kb", message, VantorCore::GetProcessMemUsed() / 1024);
    if (!isVerbose) return;

    struct Entry {
        const char* kind;
        std::string facts;
        size_t bytes;
    };
    std::vector<Entry> entries;
    for (const Shared<Resource>& resource : LoadedResources()) {
        // A texture is reckoned at four bytes a pixel, so 1024x512 counts as 2097152. Other
        // resources and the components count as 0 and sort to the end.
        if (const auto texture = resource.As<Texture>())
            entries.push_back(
                {"tex2d", Format("{0} dim={1}x{2}", resource->Name(), texture->Width(), texture->Height()),
                 static_cast<size_t>(texture->Width() * texture->Height()) * 4});
        else
            entries.push_back({"object", resource->Name(), 0});
    }
    for (const Ref<Component>& component : All<Component>(Inactive::Too))
        entries.push_back({"object", component->Path(), 0});
    Sort(entries, [](const Entry& a, const Entry& b) { return a.bytes > b.bytes; });

    Log(Format("MEMLOG objects={0}", entries.size()));
    size_t sum = 0;
    for (size_t i = 0; i < entries.size(); sum += entries[i++].bytes)
        Log(Format("MEMLOG {0} {1} name={2} mem={3}", entries[i].kind, i, entries[i].facts,
                   entries[i].bytes));
    Log(Format("MEMLOG mem={0}", sum));
}

void PlatformLog::SetLogChannelStatus(const std::string& name, bool isActive) {
    if (!VantorCore::Exists()) return;
    auto& channels = VantorCore::Get()->m_logChannels;
    const auto known = std::find_if(channels.begin(), channels.end(),
                                    [&](const LogChannel& c) { return c.m_sName == name; });
    if (known != channels.end())
        known->m_bActive = isActive;
    else
        channels.push_back({name, isActive});
}

// Without a VantorCore every name counts as active. Otherwise the names are tried in order, and
// the first active one settles it; an empty list asks for the default channel.
bool PlatformLog::IsAnyLogChannelActive(Channels names) {
    if (!VantorCore::Exists()) return true;
    const std::vector<std::string_view> asked =
        names.size() ? std::vector(names) : std::vector{k_sDefaultChannel};
    for (const std::string_view name : asked) {
        const auto& channels = VantorCore::Get()->m_logChannels;
        const auto known = std::find_if(channels.begin(), channels.end(),
                                        [&](const LogChannel& c) { return c.m_sName == name; });
        // An unknown name is added as active and ends the search, so asking can lengthen the list.
        // From then on SetLogChannelStatus can switch it off.
        if (known == channels.end()) {
            SetLogChannelStatus(std::string(name), true);
            return true;
        }
        if (known->m_bActive) return true;
    }
    return false;
}

}  // namespace torvex::game
