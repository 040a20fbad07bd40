/*
 * Reads, checks, writes and removes the small text file with a car's chosen keys. Load splits the
 * text, accepts it only with five fields and a readable flag, and then has Validate compare the
 * keys with what the car owns. Validate may rewrite or delete the file, so loading can change the
 * disk. UpdateFromRecords goes the other way, from records to keys to Save.
 */
#include "game/customisation/car_customisation_save_data.h"

#include <filesystem>

#include "core/events/event_router.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "engine/store/data_folder.h"

namespace torvex::game {
namespace {

// Callers check the id first, so that cars without a valid one don't share a file.
std::string PathOf(const Guid& userCarGUID) {
    return DataFolder() + "/" + Format(CarCustomisationSaveData::kFilenameFormat, userCarGUID.ToString());
}

std::vector<std::string> Fields(const std::string& text) {
    // Starts with one field, so four commas make five and empty ones keep their place:
    // ",,A,,False" gives "", "", "A", "" and "False". There is no quoting, so a comma inside a key
    // would shift the fields and make Load refuse the file.
    std::vector<std::string> fields(1);
    for (const char c : text) {
        if (c == ',')
            fields.emplace_back();
        else
            fields.back() += c;
    }
    return fields;
}

// "True" or "False" in any case of letters, with any white space around.
std::optional<bool> ReadFlag(std::string word) {
    constexpr const char* kSpace = " \t\r\n";
    // The tail goes first. For a word of nothing but white space the search finds no place, adding
    // one wraps round to 0, and the whole word is erased. "  True\r\n" ends as "true" after the
    // next line.
    word.erase(word.find_last_not_of(kSpace) + 1).erase(0, word.find_first_not_of(kSpace));
    for (char& c : word) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return word == "true" || word == "false" ? std::optional(word == "true") : std::nullopt;
}

std::string KeyOf(const Shared<SheetRecord>& record) { return record ? record->Key() : ""; }

}  // namespace

DESCRIBE(CarCustomisationSaveData, VantorSave) {
    FIELDS(CaliperColour, Decal, BodyPaint, WheelColour, NoDecal);
}

CarCustomisationSaveData::LoadResult CarCustomisationSaveData::Load(const CarCustomisationDatabase& database,
                                                                    const CarCustomisationOptions& options,
                                                                    const UserCar::Customisations* owned) {
    if (!m_userCarGUID.IsValid()) return LoadResult::kNothingLoaded;
    // A file that can't be read becomes empty text, which makes one field and fails the count
    // below.
    const std::vector<std::string> fields = Fields(ReadFile(PathOf(m_userCarGUID)).value_or(""));
    const std::optional<bool> noDecal = fields.size() == 5 ? ReadFlag(fields[4]) : std::nullopt;
    if (!noDecal) return LoadResult::kNothingLoaded;
    // Comes after the checks, so a refused file leaves the members as they were.
    std::tie(CaliperColour, Decal, BodyPaint, WheelColour, NoDecal) =
        std::tie(fields[0], fields[1], fields[2], fields[3], *noDecal);

    const ValidationResult result = Validate(database, options, owned);
    // Some keys were given up, so pictures taken with them no longer show this car. A partly
    // validated file still counts as loaded, with the mended keys.
    if (result != ValidationResult::kSuccess)
        EventRouter::Route(GameEventCode::Car_CustomisationDeleteSavedCaptures, m_userCarGUID);
    return result == ValidationResult::kNoneValidated ? LoadResult::kNothingLoaded : LoadResult::kSuccess;
}

CarCustomisationSaveData::ValidationResult CarCustomisationSaveData::Validate(
    const CarCustomisationDatabase& database, const CarCustomisationOptions& options,
    const UserCar::Customisations* owned) {
    if (!owned) return ValidationResult::kSuccess;
    int tested = 0, validated = 0;
    const auto test = [&](std::string& key, const auto& table, const Shared<SheetRecord>& factory) {
        const auto record = table.GetRecord(key);
        // Factory records need no ownership, and a key without a record can't be tested. Neither
        // is counted or changed.
        if (!record || record->Factory()) return;
        ++tested;
        if (owned->OwnsRecord(record))
            ++validated;
        else
            key = KeyOf(factory);
    };
    const CarCustomisationRecords factory(options);
    test(CaliperColour, database.CarCaliperColoursTable(), factory.m_caliper_colour);
    test(Decal, database.CarDecalsTable(), factory.m_decal);
    test(BodyPaint, database.CarPaintsTable(), factory.m_body_paint);
    test(WheelColour, database.CarWheelColoursTable(), factory.m_wheel_colour);

    // Must come before the test for zero, because a file with nothing to test has 0 of 0 and is
    // fine. With an owned paint and a caliper colour that isn't owned it is 1 of 2: the caliper
    // key becomes the factory's and the file is saved. With neither owned it is 0 of 2 and the
    // file goes.
    if (validated == tested) return ValidationResult::kSuccess;
    if (validated == 0) {
        Delete();
        return ValidationResult::kNoneValidated;
    }
    Save();
    return ValidationResult::kSomeValidated;
}

// The members change even if the write then fails, so a caller that wants to keep the old keys
// must call this on a clone.
bool CarCustomisationSaveData::UpdateFromRecords(const CarCustomisationRecords& records) {
    CaliperColour = KeyOf(records.m_caliper_colour);
    Decal = KeyOf(records.m_decal);
    BodyPaint = KeyOf(records.m_body_paint);
    WheelColour = KeyOf(records.m_wheel_colour);
    NoDecal = records.m_no_decal;
    return Save();
}

bool CarCustomisationSaveData::Save() const {
    // A car without a valid id has nothing to write, and that counts as success. The layout must
    // stay in step with Fields and ReadFlag, which Load uses to read it back.
    return !m_userCarGUID.IsValid() ||
           ReplaceFile(PathOf(m_userCarGUID), Format("{0},{1},{2},{3},{4}", CaliperColour, Decal, BodyPaint,
                                                     WheelColour, NoDecal ? "True" : "False"));
}

void CarCustomisationSaveData::Delete(const Guid& userCarGUID) {
    if (!userCarGUID.IsValid()) return;
    const std::string path = PathOf(userCarGUID);
    Debug::Log("Removing car customisation: {0}", path);
    std::error_code error;
    // With an error code this doesn't throw, and a file that isn't there is no error, so deleting
    // twice is harmless.
    std::filesystem::remove(path, error);
    if (error) Debug::LogError("{0} can't be deleted: {1}", path, error.message());
}

}  // namespace torvex::game
