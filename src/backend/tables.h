// The design's sheets as the rules read them. Prices and chances are only here. A sheet is read on first use.
#pragma once

#include "backend/recorded_drives.h"
#include "core/csv.h"
#include "game/data/profanity.h"

namespace torvex::backend {

// A wrong cell ends the start of whoever writes the sheets; a released game goes on without what it spoils.
void ReportWrongCell(const std::string& fault);
void ReportWrongCellsOf(const std::function<void()>& work);

// All look-ups throw ContentError for a sheet that is missing or broken, but in a released game not for rows that may be
// empty.
class Tables {
public:
    explicit Tables(std::string folder) : m_folder(std::move(folder)) {}

    // "Fuel", "max": a value of a sheet with the columns key and value.
    const std::string& Value(const std::string& sheet, const std::string& key) const;
    int64_t Number(const std::string& sheet, const std::string& key, int64_t least = 0) const;
    DateTime Date(const std::string& sheet, const std::string& key) const;

    template <class Row>
    const std::vector<Row>& Rows(const std::string& sheet) const {
        std::shared_ptr<void>& known = m_rows[{sheet, &Row::StaticType()}];
        if (!known) {
            const auto rows = std::make_shared<std::vector<Row>>();
            // A row may be empty in place of a wrong one, and there are none when the sheet can't be read.
            const auto read = [](const auto& work) {
                if constexpr (requires { Row::kMayBeEmpty; })
                    ReportWrongCellsOf(work);
                else
                    work();
            };
            read([&] {
                const Csv& csv = Cells(sheet);
                rows->resize(csv.rows.size());
                for (size_t i = 0; i < csv.rows.size(); ++i)
                    read([&] {
                        Row row;
                        ReadCsvRow(csv, i, sheet, Row::StaticType(), &row);
                        rows->at(i) = std::move(row);
                    });
            });
            known = rows;
        }
        return *static_cast<const std::vector<Row>*>(known.get());
    }

    const Csv& Cells(const std::string& sheet) const;
    // Sets the members of a wire record that are named like a sheet's columns, or like its keys.
    void FillFromRow(const std::string& sheet, size_t row, Record& record) const;
    void FillFromValues(const std::string& sheet, Record& record) const;

    std::optional<std::string> NewsPicture(const std::string& name) const;
    // Of one of the publisher's other games: the game's own textures hold them too.
    std::optional<std::string> GamePicture(const std::string& name) const;
    // By the word lists of all languages, from the folder "data" beside that of the sheets. They are read at the start.
    void ReadWordLists();
    bool HasBadWords(const std::string& text) const;
    // The names of the pictures that a club's badge may be made of, by the game's own settings.
    struct BadgePictures {
        std::vector<std::string> grounds, symbols;
    };
    const BadgePictures& Badges() const;
    const RecordedDrives& Drives() const;  // from the folder "ghosts" beside that of the sheets

private:
    std::string Text(const std::string& sheet) const;

    std::string m_folder;
    mutable std::optional<RecordedDrives> m_drives;
    mutable std::optional<BadgePictures> m_badges;
    std::optional<game::ProfanityFilterController> m_badWords;
    mutable std::map<std::pair<std::string, const Type*>, std::shared_ptr<void>> m_rows;
};

}  // namespace torvex::backend
