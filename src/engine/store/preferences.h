// The device's small settings, in one file of the data folder. Read and written through LocalSettings.
#pragma once

#include "core/json.h"
#include "core/local_settings.h"

namespace torvex {

class Preferences : public SettingsStore {
public:
    explicit Preferences(std::string file);  // a missing or broken one is empty

    // Those of the game, from its start on. Changes are written at the end of the frame.
    static void Open();
    static void DeleteAll();
    static Value Setting(const std::string& key);  // by its whole key; nothing before Open

    Value Find(const std::string& key) const override;
    void Set(const std::string& key, Value value) override;
    void Delete(const std::string& key) override;
    void Save() override;  // only when something has changed

private:
    std::string m_file;
    JsonObject m_settings;
    bool m_hasChanged = false;
};

}  // namespace torvex
