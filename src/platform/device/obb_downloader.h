// Gets the app ready when its content ships in a file of its own beside the package: fetches that file from the store,
// copies the assets that it lists into the data folder, and loads the game's first scene.
#pragma once

#include "engine/engine.h"
#include "engine/uikit/control.h"
#include "engine/uikit/label.h"

namespace torvex::game {

// The store's service for such files. On this platform the content lies beside the program, and there is none.
class ExpansionFiles {
public:
    virtual ~ExpansionFiles() = default;
    virtual bool RunningOnAndroid() const { return false; }

    virtual std::string GetExpansionFilePath() { return ""; }    // the folder; empty without external storage
    virtual std::string GetMainOBBPath() { return ""; }          // empty until the file is there
    virtual std::string GetStreamingAssetsPath() { return ""; }  // the folder of the assets in it
    virtual void FetchOBB() {}                                   // begins, or goes on
    virtual bool IsComplete() { return false; }
    virtual int GetPercentage() { return 0; }
    virtual std::string GetProgressFraction() { return ""; }
    virtual std::string GetSpeed() { return ""; }  // kilobytes a second
    virtual std::string GetTimeRemaining() { return ""; }
    virtual void StartThrowAwayActivity() {}  // the app pauses and resumes
};

class VantorOBBDownloader : public Component {
    REGISTERED(VantorOBBDownloader)
public:
    static constexpr const char *k_sExtractListFile = "AndroidExtractList.txt",
                                *k_sFolder = "StreamingAssets";

    static inline std::shared_ptr<ExpansionFiles> Plugin = std::make_shared<ExpansionFiles>();
    static inline std::function<void()> StartGameEvent;  // once the first scene was asked for

    static bool IsUsingOBB() { return true; }
    bool IsDownloading() const { return m_bDownloading; }
    bool IsExtracting() const { return m_bExtracting; }
    void StartGame();
    void OnDownloadComplete();  // the game starts when the app resumes

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnAppPause(bool isPaused) override;

private:
    Routine Download();
    Routine Extract();
    bool IsExtractionNeeded(const std::string& shippedDate) const;
    bool ExtractFile(const std::string& file) const;

    bool m_DownloadLogging = false, m_ExtractLogging = false;
    std::string m_startSceneName;
    Ref<Node> Panel;  // seen while it downloads
    Ref<Slider> ProgressBar;
    Ref<Label> PercentageCompleteText, ProgressFractionText, DownloadSpeedText, TimeRemainingText;

    std::string m_expansionPath;
    bool m_bDownloading = false, m_bExtracting = false, m_WaitingForResume = false;
};

}  // namespace torvex::game
