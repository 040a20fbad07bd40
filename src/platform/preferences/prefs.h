// Small values that survive a restart, in one text file for each set. Every entry carries a check value that
// ties it to this device: an edited, copied or damaged file loads empty and is put aside.
#pragma once

#include <variant>

#include "core/date.h"
#include "core/shared.h"

namespace torvex::game {

class Prefs {
public:
    using Value = std::variant<int32_t, float, bool, std::string>;

    Prefs(const std::string& sPrefsName, bool bSaveEverySet);

    // Keys are not empty and hold neither "=" nor a line break, texts no line break: others are refused with an
    // error, and the old value stays.
    void SetInt(const std::string& key, int32_t value) { Set(key, value); }
    void SetFloat(const std::string& key, float value) { Set(key, value); }
    void SetBool(const std::string& key, bool value) { Set(key, value); }
    void SetString(const std::string& key, const std::string& value) { Set(key, value); }
    // The default also for a key of another type, with a warning.
    int32_t GetInt(const std::string& key, int32_t otherwise) const { return Get(key, otherwise); }
    float GetFloat(const std::string& key, float otherwise) const { return Get(key, otherwise); }
    bool GetBool(const std::string& key, bool otherwise) const { return Get(key, otherwise); }
    std::string GetString(const std::string& key, const std::string& otherwise) const {
        return Get(key, otherwise);
    }

    bool HasKey(const std::string& key) const { return m_dict.Contains(key); }
    void DeleteKey(const std::string& key);
    void Clear();                   // saves at once
    void Copy(const Prefs& other);  // takes over all of its entries instead of the own ones
    void Load();
    // What can't be written now is tried again at the next call.
    void Save(bool force = false);

    int Count() const { return m_dict.Count(); }
    bool Dirty() const { return m_dirty; }
    bool WasLoaded() const { return m_wasLoaded; }  // a sound file was there
    std::optional<DateTime> LastWriteAccessUTC() const;
    std::string ToString() const;  // the file's text

    auto begin() const { return m_dict.begin(); }
    auto end() const { return m_dict.end(); }

    static inline bool m_blockAutoSave = false;  // only forced saves are written
    static std::string BuildPath(const std::string& sPrefsName);
    static uint32_t ComputeCheckValue(const std::string& key, const std::string& valueText);
    static uint32_t FNV1aHash32(std::string_view text);

private:
    void Set(const std::string& key, Value value);
    template <class T>
    T Get(const std::string& key, const T& otherwise) const {
        const Value* value = m_dict.Find(key);
        if (!value) return otherwise;
        if (const T* typed = std::get_if<T>(value)) return *typed;
        WarnOfOtherType(key);
        return otherwise;
    }
    void WarnOfOtherType(const std::string& key) const;
    void Changed();
    void Parse(std::string_view text);

    std::string m_sFilename;
    OrderedMap<std::string, Value> m_dict;
    bool m_dirty = false, m_autoSave, m_wasLoaded = false;
    bool m_isBroken =
        false;  // the file on disk could not be read and is kept when the first save replaces it
};

}  // namespace torvex::game
