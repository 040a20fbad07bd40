/*
 * Swaps a text for the German one of the first row whose en equals it exactly.
 */
#include "backend/translation.h"

namespace torvex::backend {
namespace {

struct TextRow {
    REGISTERED_VALUE(TextRow)
    static constexpr bool kMayBeEmpty = true;
    std::string en, de;
};
DESCRIBE_VALUE(TextRow) { MEMBER_KEYS(en, de); }

}  // namespace

void Translate(const Call& call, const std::string& sheet, std::optional<std::string>& text) {
    if (call.player.data->language != "DE") return;
    const std::vector<TextRow>& rows = call.GetTables().Rows<TextRow>(sheet);
    // A text that isn't set is looked up as an empty one.
    const auto row = std::ranges::find(rows, text.value_or(""), &TextRow::en);
    if (row != rows.end()) text = row->de;
}

}  // namespace torvex::backend
