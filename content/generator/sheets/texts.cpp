#include "generator/sheets/texts.h"

#include "core/csv.h"
#include "core/files.h"
#include "engine/uikit/localisation/keys.h"

namespace torvex::generator {
namespace {

struct Language {
    const char *column, *code;
};
constexpr Language kLanguages[] = {{"en", "EN"}, {"de", "DE"}};

// A text keeps to one line.
std::string Escape(const std::string& text) {
    std::string line;
    for (const char c : text)
        if (c == '\n')
            line += "\\n";
        else
            line += (c == '\\' ? "\\" : "") + std::string(1, c);
    return line;
}

void WriteTexts(Output& output, const std::string& file) {
    const Csv sheet = ParseCsv(ReadFile(file).value_or(""), "Localization");
    const auto column = [&](const std::string& name) {
        const auto found = std::find(sheet.columns.begin(), sheet.columns.end(), name);
        if (found == sheet.columns.end()) throw ContentError("Localization has no column " + name);
        return static_cast<size_t>(found - sheet.columns.begin());
    };
    const auto& keys = DescribeEnum(LocalisationKeys::None);
    const size_t keyColumn = column("key");
    for (const Language& language : kLanguages) {
        std::vector<std::string> texts(keys.Members().size());
        for (const auto& row : sheet.rows) {
            const auto key = keys.Find(row[keyColumn]);
            if (!key) throw ContentError("Localization: no key is called " + row[keyColumn]);
            std::string& text = texts[static_cast<size_t>(*key)];
            if (!text.empty()) throw ContentError("Localization: " + row[keyColumn] + " stands there twice");
            text = Escape(row[column(language.column)]);
        }
        std::string table;
        for (const auto& [name, number] : keys.Members()) {
            const std::string& text = texts[static_cast<size_t>(number)];
            const auto key = static_cast<LocalisationKeys>(number);
            const bool hasText = key != LocalisationKeys::None && key != LocalisationKeys::Custom;
            if (hasText && text.empty())
                throw ContentError("Localization: " + name + " has no text in the column " + language.column);
            table += text + "\n";
        }
        output.Write("texts/" + std::string(language.code) + ".txt", table);
    }
}

}  // namespace

std::vector<Job> TextJobs(const std::string& tables) {
    const std::string file = tables + "/Localization.csv";
    return {{"Texts", {file}, [=](Output& output) { WriteTexts(output, file); }}};
}

}  // namespace torvex::generator
