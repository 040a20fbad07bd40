/*
 * Writes a race's result as one fixed JSON text, takes the MD5 of it and encrypts that in CBC mode
 * into Base64. SealRaceEnd extends the key with the end of the token and sends the text from
 * RoundedRaceEnd to HashAndEncrypt. RoundedRaceEnd picks a scale and a rounding for each member,
 * and Write carries both down through nested lists. Any change to member order, escapes or number
 * format gives another digest, so all sides that compute the seal must change together.
 */
#include "game/data/race_seal.h"

#include <cstdio>

#include "core/crypto.h"

namespace torvex::game {
namespace {

// Holds for lists too: Write hands the flag on to each item, so every entry of "lapTimes" is
// rounded by itself.
constexpr std::string_view kWhole[] = {
    "finishTime",   "lapTimes",      "boostDuration", "boostActivatedTimes", "driftDistance",
    "driftSeconds", "draftDistance", "draftSeconds",  "airtimeDistance",     "airtimeSeconds"};

// Numbers travel as 32-bit floats in between, so both sides round the same value.
float Single(const Value& value) {
    // Whole numbers above 2^24 lose precision here: 16777217 becomes 16777216.
    if (const auto whole = value.If<int32_t>()) return static_cast<float>(*whole);
    if (const auto number = value.If<double>()) return static_cast<float>(*number);
    return value.As<float>();
}

void Write(std::string& text, const Value& value, float scale, bool isRounded);

void WriteList(std::string& text, const List<Value>& items, float scale, bool isRounded) {
    text += '[';
    for (int i = 0; i < items.Count(); ++i) {
        if (i > 0) text += ',';
        Write(text, items[i], scale, isRounded);
    }
    text += ']';
}

void WriteText(std::string& text, const std::string& from) {
    std::string quoted;
    WriteJsonText(quoted, from);
    for (size_t i = 0; i < quoted.size();
         ++i) {  // characters beyond the plain ones are written by their number
        const auto byte = static_cast<unsigned char>(quoted[i]);
        if (byte < 0x7F) {
            text += quoted[i];
            continue;
        }
        const int length = byte >= 0xF0 ? 4 : byte >= 0xE0 ? 3 : byte >= 0xC0 ? 2 : 1;
        uint32_t point = length == 1 ? byte : byte & (0xFFu >> (length + 1));
        for (int k = 1; k < length && i + 1 < quoted.size(); ++k)
            point = point << 6 | (static_cast<unsigned char>(quoted[++i]) & 0x3F);
        char escape[16];
        if (point < 0x10000)
            std::snprintf(escape, sizeof escape, "\\u%04x", point);
        else
            std::snprintf(escape, sizeof escape, "\\u%04x\\u%04x", 0xD800 + ((point - 0x10000) >> 10),
                          0xDC00 + (point & 0x3FF));
        text += escape;
    }
}

void Write(std::string& text, const Value& value, float scale, bool isRounded) {
    if (const auto items = value.If<List<Value>>()) return WriteList(text, *items, scale, isRounded);
    if (const auto word = value.If<std::string>()) return WriteText(text, *word);
    if (const auto flag = value.If<bool>()) {
        text += *flag ? "true" : "false";
        return;
    }
    if (value.IsNothing()) {
        text += "null";
        return;
    }
    char number[64];  // for whatever a changed client sends
    const float single = Single(value) * scale;
    // std::round takes halves away from zero, so 2.5 gives 3; "%.0f" alone would usually give 2.
    if (isRounded)
        std::snprintf(number, sizeof number, "%.0f", std::round(single) + 0.0);  // never "-0"
    else
        std::snprintf(number, sizeof number, "%.15g", static_cast<double>(single));
    text += number;
}

// None when the cipher takes no key or vector of that length.
std::optional<std::string> HashAndEncrypt(const std::string& source, const std::string& key,
                                          const std::string& vector) {
    if ((key.size() != 16 && key.size() != 24 && key.size() != 32) || vector.size() != 16)
        return std::nullopt;
    return ToBase64(EncryptCbc(key, vector, Md5(source)));
}

}  // namespace

std::string RoundedRaceEnd(const JsonObject& body) {
    // Seen as it travels: lists of any kind become lists of plain values.
    const auto plain = ParseAnyJson(ToJson(Value(body))).As<JsonObject>();
    std::string text = "{";
    for (const auto& [key, value] : plain) {
        // "raceEndId" holds the seal itself, so it can't be part of what is sealed.
        if (key == "raceEndId" || key == "hash" || key == "file") continue;
        // Asks the text, not a position, because the first members may have been skipped.
        if (text.size() > 1) text += ',';
        WriteText(text, key);
        text += ':';
        // Scaled before it is rounded: 0.256 is written as 26.
        const bool isPercent = key.starts_with("playerCar") && key.ends_with("UpgradePercent");
        const bool isRounded =
            isPercent || std::find(std::begin(kWhole), std::end(kWhole), key) != std::end(kWhole);
        Write(text, value, isPercent ? 100.0f : 1.0f, isRounded);
    }
    return text + "}";
}

std::optional<std::string> SealRaceEnd(const JsonObject& body, const std::string& raceToken,
                                       const std::string& key, const std::string& vector) {
    // An empty key has to stop here, since the token's 16 characters alone would pass as a 16-byte
    // key. With a shorter token the start of substr would wrap around and throw. Keys of 8 or 16
    // characters fit, as they make 24 or 32 with the token's part.
    if (key.empty() || raceToken.size() < 16) return std::nullopt;
    return HashAndEncrypt(RoundedRaceEnd(body), key + raceToken.substr(raceToken.size() - 16), vector);
}

}  // namespace torvex::game
