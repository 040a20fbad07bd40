/*
 * Holds the settings in memory as one JSON object and writes the whole file when something has
 * changed. Open makes the game's instance, which Setting and DeleteAll use; before it they find
 * nothing to work on.
 */
#include "engine/store/preferences.h"

#include "core/debug.h"
#include "core/files.h"
#include "engine/app/app.h"
#include "engine/store/data_folder.h"

namespace torvex {

namespace {
Preferences* g_open = nullptr;
}

Preferences::Preferences(std::string file) : m_file(std::move(file)), m_settings(JsonObject::New()) {
    const auto text = ReadFile(m_file);
    if (!text) return;
    try {
        m_settings = ParseAnyJson(*text).As<JsonObject>();
    } catch (const std::exception& error) {
        Debug::LogWarning("{0} can't be read and is begun anew: {1}", m_file, error.what());
    }
}

void Preferences::Open() {
    // Static, since LocalSettings and the callback at the end of the frame go on using it.
    static Preferences preferences(DataFolder() + "/settings.json");
    LocalSettings::SetStore(&preferences);
    App::On(FrameStep::EndOfFrame, 1000, [] { preferences.Save(); });
    g_open = &preferences;
}

void Preferences::DeleteAll() {
    if (!g_open) return;
    g_open->m_settings.Clear();
    g_open->m_hasChanged = true;
}

Value Preferences::Setting(const std::string& key) { return g_open ? g_open->Find(key) : Value(); }

Value Preferences::Find(const std::string& key) const {
    const Value* value = m_settings.Find(key);
    return value ? *value : Value();
}

void Preferences::Set(const std::string& key, Value value) {
    m_settings.Set(key, std::move(value));
    m_hasChanged = true;
}

// With |= an earlier change stays marked when there was nothing to remove.
void Preferences::Delete(const std::string& key) { m_hasChanged |= m_settings.Remove(key); }

void Preferences::Save() {
    // Clears the mark as it reads it, so ten changes in a frame make one write, and none make
    // none.
    if (std::exchange(m_hasChanged, false)) ReplaceFile(m_file, ToJson(Value(m_settings)));
}

}  // namespace torvex
