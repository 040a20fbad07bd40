/*
 * Brings the game's expansion file onto an Android device, copies the listed assets into the data
 * folder and then starts the game. OnStart picks Download, which ends in Extract, or Extract
 * straight away when the file is there. Extract leads to OnDownloadComplete, which starts another
 * activity, and the resume after it reaches StartGame through OnAppPause. The flags for
 * downloading and for waiting decide what a resume does. Off Android, OnCreate starts the game at
 * once.
 */
#include "platform/device/obb_downloader.h"

#include <cstdio>
#include <filesystem>

#include "core/files.h"
#include "core/text.h"
#include "engine/object/deferred_action.h"
#include "engine/store/data_folder.h"
#include "platform/device/device.h"

namespace torvex::game {
namespace {

std::string TargetFolder() { return DataFolder() + "/" + VantorOBBDownloader::k_sFolder + "/"; }

template <class... A>
void LogStep(bool isWanted, std::string_view text, const A&... values) {
    if (isWanted) Debug::Log("VantorOBBDownloader: " + Format(text, values...));
}

// "12/24/2026 6:30:00 PM", or as ISO 8601 has it. Always the American way: this runs before the game settles its
// culture.
std::optional<DateTime> ReadDate(const std::string& text) {
    int month = 0, day = 0, year = 0, hour = 0, minute = 0, second = 0;
    char half[3] = "";
    const int count = std::sscanf(text.c_str(), "%2d/%2d/%4d %2d:%2d:%2d %2s", &month, &day, &year, &hour,
                                  &minute, &second, half);
    // In an ISO text such as "2026-12-24" the first number reads as 20 and no slash follows, so
    // the count is 1.
    if (count < 3) return DateTime::ParseIso(text);
    const std::string_view halfOfDay(half);
    // 6 PM gives 18, 12 PM gives 12 and 12 AM gives 0; without a half the hour stays as read.
    if (halfOfDay == "PM" || halfOfDay == "AM") hour = hour % 12 + (halfOfDay == "PM" ? 12 : 0);
    return DateTime::ParseIso(
        Format("{0:D4}-{1:D2}-{2:D2}T{3:D2}:{4:D2}:{5:D2}", year, month, day, hour, minute, second));
}

std::vector<std::string> LinesOf(const std::string& text) {
    std::vector<std::string> lines = SplitLines(text);
    std::erase(lines, "");
    return lines;
}

// A list may not write anywhere else.
bool StaysInFolder(const std::string& file) {
    // The normal form folds the steps first: "a/../b" is "b" and stays, "a/../../b" is "../b" and
    // is refused.
    const std::filesystem::path path = std::filesystem::path(FixSlashes(file)).lexically_normal();
    return !path.empty() && !path.is_absolute() && *path.begin() != "..";
}

}  // namespace

DESCRIBE(VantorOBBDownloader, Component) {
    FIELDS(m_DownloadLogging, m_ExtractLogging, m_startSceneName, Panel, ProgressBar, PercentageCompleteText,
           ProgressFractionText, DownloadSpeedText, TimeRemainingText);
}

void VantorOBBDownloader::OnCreate() {
    if (!Plugin->RunningOnAndroid()) {
        Debug::Log("VantorOBBDownloader: not on android!");
        // The expansion path is still empty here, which keeps OnStart from fetching or extracting.
        StartGame();
        Destroy(Ref(this));
        return;
    }
    m_expansionPath = Plugin->GetExpansionFilePath();
    if (m_expansionPath.empty())
        Debug::LogError("VantorOBBDownloader: No external storage!");
    else if (Panel)
        Panel->SetActive(false);
}

void VantorOBBDownloader::OnStart() {
    if (m_expansionPath.empty()) return;
    const std::string main = Plugin->GetMainOBBPath();
    LogStep(m_DownloadLogging, "Main OBB path is: {0}", main.empty() ? "UNAVAILABLE" : main);
    Start(main.empty() ? Download() : Extract());
}

// ---------------------------------------------------------------- download

Routine VantorOBBDownloader::Download() {
    if (Panel) Panel->SetActive(true);
    Plugin->FetchOBB();
    m_bDownloading = true;
    LogStep(m_DownloadLogging, "Downloading OBB...");
    LogStep(m_DownloadLogging, "expansionPath={0}", m_expansionPath);

    do co_await Seconds(1);
    while (!Plugin->IsComplete());
    Debug::Log("VantorOBBDownloader: download complete");
    // A finished download isn't enough: the file counts as there once the plugin can give its
    // path.
    do co_await NextFrame();
    while (Plugin->GetMainOBBPath().empty());
    Debug::Log("VantorOBBDownloader: file move complete");

    // While this is set a resume fetches again, so it must be cleared before Extract hands over to
    // the resume that starts the game.
    m_bDownloading = false;
    LogStep(m_DownloadLogging, "OBB download complete.");
    co_await Extract();
}

void VantorOBBDownloader::OnUpdate() {
    if (!m_bDownloading) return;
    const int percentage = Plugin->GetPercentage();
    SetText(PercentageCompleteText, Format("{0}%", percentage));
    SetText(ProgressFractionText, Plugin->GetProgressFraction());
    SetText(DownloadSpeedText, Plugin->GetSpeed() + " KB/s");
    SetText(TimeRemainingText, "Time Remaining: " + Plugin->GetTimeRemaining());
    if (ProgressBar) ProgressBar->SetValue(static_cast<float>(percentage));
}

// ---------------------------------------------------------------- extraction

// The list itself is copied last, and only when every other file was: its date tells the next start that the copy is
// whole.
Routine VantorOBBDownloader::Extract() {
    const std::string list = Plugin->GetStreamingAssetsPath() + "/" + k_sExtractListFile;
    LogStep(m_ExtractLogging, "Looking for extract list file {0}", list);
    // An unreadable list counts as an empty one. The first line is the date and the rest are
    // files.
    const std::vector<std::string> lines = LinesOf(ReadFile(list).value_or(""));
    if (lines.empty()) {
        LogStep(m_ExtractLogging, "no extract list file found.");
        OnDownloadComplete();
        co_return;
    }
    if (!IsExtractionNeeded(lines[0])) {
        OnDownloadComplete();
        co_return;
    }

    m_bExtracting = true;
    std::error_code error;
    // Takes the old list away too, so that a copy broken off halfway has no date and the next
    // start extracts again.
    std::filesystem::remove_all(TargetFolder(), error);
    bool isWhole = true, namesItself = false;
    for (size_t i = 1; i < lines.size(); ++i) {
        // A list without its own name in it isn't copied, and so each start extracts anew.
        if (lines[i] == k_sExtractListFile) {
            namesItself = true;
            continue;
        }
        // Calls ExtractFile even after a failure, so one bad file doesn't hold up the rest. The
        // way to the game goes on in either case.
        isWhole &= ExtractFile(lines[i]);
        // One file per frame, so that the game keeps running in between.
        co_await NextFrame();
    }
    if (namesItself && isWhole) ExtractFile(k_sExtractListFile);
    m_bExtracting = false;
    OnDownloadComplete();
}

bool VantorOBBDownloader::IsExtractionNeeded(const std::string& shippedDate) const {
    const std::optional<std::string> copy = ReadFile(TargetFolder() + k_sExtractListFile);
    if (!copy) return true;
    const std::vector<std::string> lines = LinesOf(*copy);
    const std::optional<DateTime> shipped = ReadDate(shippedDate),
                                  local = ReadDate(lines.empty() ? "" : lines[0]);
    if (!shipped || !local) return true;
    LogStep(m_ExtractLogging, "comparing obb extract list date {0} vs local file date {1}", *shipped, *local);
    // Equal dates mean that the copy is current; a shipped date older than the local one extracts
    // nothing either.
    return *shipped > *local;
}

bool VantorOBBDownloader::ExtractFile(const std::string& file) const {
    if (!StaysInFolder(file)) {
        Debug::LogError("VantorOBBDownloader: {0} leaves the folder of the assets, so it isn't extracted",
                        Quote(file));
        return false;
    }
    const std::optional<std::string> bytes = ReadFile(Plugin->GetStreamingAssetsPath() + "/" + file);
    const bool isDone = bytes && ReplaceFile(TargetFolder() + file, *bytes);
    if (!isDone) Debug::LogError("VantorOBBDownloader: {0} extraction failed.", file);
    LogStep(m_ExtractLogging && isDone, "{0} successfully extracted.", file);
    return isDone;
}

// ---------------------------------------------------------------- the game

void VantorOBBDownloader::OnDownloadComplete() {
    // Set before the activity starts, as that is what brings the resume that OnAppPause waits for.
    m_WaitingForResume = true;
    Plugin->StartThrowAwayActivity();
}

void VantorOBBDownloader::OnAppPause(bool isPaused) {
    Debug::Log("Application Paused: {0}", isPaused ? "True" : "False");
    if (isPaused) return;
    // The exchange clears the flag, so that a later resume doesn't start the game twice. During
    // extraction neither flag is set and a resume does nothing.
    if (m_bDownloading)
        Plugin->FetchOBB();
    else if (std::exchange(m_WaitingForResume, false))
        StartGame();
}

void VantorOBBDownloader::StartGame() {
    Debug::Log("VantorOBBDownloader: Sys memory size = {0}", Device::Facts().memory >> 20);
    if (m_startSceneName.empty()) {
        Debug::Log("VantorOBBDownloader: loading scene is null.");
    } else {
        Debug::Log("VantorOBBDownloader: loading scene {0}", m_startSceneName);
        Scenes::Load(m_startSceneName);
    }
    // The event is optional and comes after the scene was asked for, or without one when no scene
    // is named.
    if (!StartGameEvent) return;
    Debug::Log("VantorOBBDownloader: StartGameEvent Time");
    StartGameEvent();
}

}  // namespace torvex::game
