/*
 * Keeps a set of typed values in memory and writes it as text: a count, then one line for each
 * entry with its check value, type code and value. Construction builds the path and loads at once;
 * Load hands the text to Parse, and an error there leaves an empty set marked as broken. A change
 * sets the dirty flag, and Save replaces the whole file with what ToString gives. ToString and
 * Parse mirror each other, so a change of the format has to be made in both.
 */
#include "platform/preferences/prefs.h"

#include <charconv>
#include <filesystem>

#include "core/files.h"
#include "core/text.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

constexpr std::string_view k_salt = "tX7q!m2W";

// Relies on the order of the types in Prefs::Value: int32_t is index 0 and gives 'i', std::string
// is index 3 and gives 's'. Reordering the variant would make existing files load with wrong
// types.
char GetTypeCode(const Prefs::Value& value) { return "ifbs"[value.index()]; }

std::string TextOf(const Prefs::Value& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    if (const auto* isTrue = std::get_if<bool>(&value)) return *isTrue ? "True" : "False";
    char text[40];
    if (const auto* number = std::get_if<int32_t>(&value))
        return {text, std::to_chars(text, text + sizeof text, *number).ptr};
    return {text, std::to_chars(text, text + sizeof text, std::get<float>(value))
                      .ptr};  // shortest that reads back exactly
}

template <class N>
N ToNumber(std::string_view text, int base = 10) {
    // from_chars takes no leading space or plus sign and reports numbers too large for N. Since it
    // stops at the first character it can't use, "12x" would pass as 12 without the test that it
    // reached the end.
    N number{};
    std::from_chars_result result;
    if constexpr (std::is_integral_v<N>)
        result = std::from_chars(text.data(), text.data() + text.size(), number, base);
    else
        result = std::from_chars(text.data(), text.data() + text.size(), number);
    if (result.ec != std::errc() || result.ptr != text.data() + text.size() || text.empty())
        throw ContentError("\"" + std::string(text) + "\" is no number");
    return number;
}

// A word other than the two that TextOf writes is an error, not false, so a damaged entry can't
// pass for a flag that is off.
bool ToFlag(const std::string& text) {
    const std::string word = ToTitleCase(text);
    if (word != "True" && word != "False") throw ContentError("\"" + text + "\" is neither True nor False");
    return word == "True";
}

// Cuts the first line off the text: "3\r\na=" gives "3" and leaves "a=". A last line without a
// line break still counts, an empty line in the middle comes back as an empty view, and only a
// used-up text gives none. The views point into the caller's text, which has to outlive them.
std::optional<std::string_view> TakeLine(std::string_view& text) {
    if (text.empty()) return std::nullopt;
    const size_t end = std::min(text.find('\n'), text.size());
    std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line;
}

// Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole path comes back.
std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

}  // namespace

Prefs::Prefs(const std::string& sPrefsName, bool bSaveEverySet)
    : m_sFilename(BuildPath(sPrefsName)), m_autoSave(bSaveEverySet) {
    Load();
}

std::string Prefs::BuildPath(const std::string& sPrefsName) {
    return VantorCore::GetGameStorageDirectory() + sPrefsName + ".dat";
}

// The FNV-1a hash: xor first, then multiply, with the overflow of uint32_t wrapping as intended.
// The cast to uint8_t keeps bytes above 127 from being sign-extended where char is signed, which
// would change the hash. Empty text gives the start value.
uint32_t Prefs::FNV1aHash32(std::string_view text) {
    uint32_t hash = 0x811C9DC5;
    for (const char c : text) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    return hash;
}

// The hash covers the value as text, so Parse passes the text just as it stands in the file. Any
// change to the order of the parts, to the salt or to how TextOf writes numbers makes the files
// already on a device fail their check.
uint32_t Prefs::ComputeCheckValue(const std::string& key, const std::string& valueText) {
    VantorCore::Get();  // settles the device's identifier
    return FNV1aHash32(key + valueText + VantorCore::DeviceIdentifier() + std::string(k_salt));
}

// ---------------------------------------------------------------- values

void Prefs::Set(const std::string& key, Value value) {
    // The file is read line by line and split at the first "=", so a line break in either part, or
    // "=" in the key, would break it apart again at the wrong place. A text may hold "=" and
    // commas, since by then the split is done.
    const auto* text = std::get_if<std::string>(&value);
    if (key.empty() || key.find_first_of("=\r\n") != key.npos ||
        (text && text->find_first_of("\r\n") != text->npos)) {
        Debug::LogError("Prefs: {0} can't hold this key or text: \"{1}\"", FileName(m_sFilename), key);
        return;
    }
    m_dict.Set(key, std::move(value));
    Changed();
}

void Prefs::WarnOfOtherType(const std::string& key) const {
    Debug::LogWarning("Prefs: \"{0}\" is of another type in {1}", key, FileName(m_sFilename));
}

void Prefs::DeleteKey(const std::string& key) {
    m_dict.Remove(key);
    Changed();
}

// Saves even when the set doesn't save every change. The save isn't forced, so with
// m_blockAutoSave on, the set only stays dirty.
void Prefs::Clear() {
    m_dict.Clear();
    m_dirty = true;
    Save();
}

// Takes the entries alone: file name and auto-save stay the own ones, so a copy is written to its
// own file.
void Prefs::Copy(const Prefs& other) {
    m_dict = other.m_dict;
    Changed();
}

// Without auto-save this only marks the set, and its owner has to call Save.
void Prefs::Changed() {
    m_dirty = true;
    if (m_autoSave) Save();
}

std::optional<DateTime> Prefs::LastWriteAccessUTC() const {
    std::error_code error;
    const auto time = std::filesystem::last_write_time(m_sFilename, error);
    if (error) return std::nullopt;
    // The epoch of file_clock is up to the library, so the time goes through the system clock,
    // which counts from 1970. The double keeps fractions of a second.
    const auto system = std::chrono::file_clock::to_sys(time).time_since_epoch();
    return DateTime::FromUnixSeconds(std::chrono::duration<double>(system).count());
}

// ---------------------------------------------------------------- the file

std::string Prefs::ToString() const {
    std::string text = std::to_string(m_dict.Count()) + "\n";
    for (const auto& [key, value] : m_dict) {
        const std::string valueText = TextOf(value);  // written once, so that file and check value agree
        // A 64-bit integer holds every uint32_t without a sign, so the check value stays at the
        // eight hex digits that Parse counts on.
        text += Format("{0}={1:X8},{2}{3}\n", key, static_cast<int64_t>(ComputeCheckValue(key, valueText)),
                       std::string(1, GetTypeCode(value)), valueText);
    }
    return text;
}

void Prefs::Save(bool force) {
    // Forcing gets past both tests: it writes a clean set, and it writes while m_blockAutoSave is
    // on.
    if (!force && (!m_dirty || m_blockAutoSave)) return;
    if (m_isBroken) {
        std::error_code ignored;  // without the copy the game still goes on
        // Has to come before ReplaceFile, which would otherwise overwrite the only copy of the
        // unreadable file.
        std::filesystem::rename(m_sFilename, m_sFilename + ".bad", ignored);
        m_isBroken = false;
    }
    // A failed write leaves the set dirty, so that the next unforced Save doesn't skip it.
    m_dirty = !ReplaceFile(m_sFilename, ToString());
}

void Prefs::Load() {
    m_dict.Clear();
    m_dirty = m_isBroken = m_wasLoaded = false;
    const std::string name = FileName(m_sFilename);
    // A missing file is the normal first start: the set is empty but not broken, and no ".bad"
    // copy will be made.
    if (!std::filesystem::exists(m_sFilename)) {
        VantorCore::Log("Prefs: database '" + name + "' does not yet exist so nothing to load.");
        return;
    }
    try {
        const auto text = ReadFile(m_sFilename);
        if (!text) throw ContentError("the file can't be read");
        Parse(*text);
        m_wasLoaded = true;
        VantorCore::Log(Format("Prefs: successfully loaded prefs database '{0}' with {1} entries.", name,
                               m_dict.Count()));
    } catch (const Error& error) {
        VantorCore::LogError("Prefs: '" + name + "' parse error! " + error.what());
        // Parse fills m_dict as it goes, so entries read before the error are dropped here. The
        // file itself stays untouched until a save.
        m_dict.Clear();
        m_isBroken = true;
    }
}

void Prefs::Parse(std::string_view text) {
    const auto first = TakeLine(text);
    if (!first) throw ContentError("Invalid count");
    const auto count = ToNumber<int32_t>(*first);
    if (count < 0) throw ContentError("Invalid count");
    for (int32_t i = 0; i < count; ++i) {  // the count is not trusted: nothing is reserved by it
        const auto line = TakeLine(text);
        if (!line) throw ContentError("the file ends before its last entry");
        const size_t equals = line->find('=');
        if (equals == line->npos || equals == 0) throw ContentError("Invalid pair format");
        // Positions count from the "=". In "volume=0123ABCD,i5" it stands at 6, the eight digits
        // at 7 to 14, the comma at 15 (equals + 9), the type code at 16 and the value from 17
        // (equals + 11). The value may be empty, as for an empty string, so the shortest line has
        // equals + 11 characters.
        if (line->find(',', equals) != equals + 9 || line->size() < equals + 11)
            throw ContentError("Invalid pair format");

        const std::string key(line->substr(0, equals)), valueText(line->substr(equals + 11));
        // Tested before the value is decoded, over the raw text and not over a number written
        // anew.
        if (ToNumber<uint32_t>(line->substr(equals + 1, 8), 16) != ComputeCheckValue(key, valueText))
            throw ContentError("Check value error");
        Value value;
        switch ((*line)[equals + 10]) {
            case 'i': value = ToNumber<int32_t>(valueText); break;
            case 'f': value = ToNumber<float>(valueText); break;
            case 'b': value = ToFlag(valueText); break;
            case 's': value = valueText; break;
            default: throw ContentError("Invalid type code");
        }
        if (!m_dict.Add(key, value)) throw ContentError("the key " + key + " stands here twice");
    }
}

}  // namespace torvex::game
