// Which language a device gets, and what goes by it.
#include <filesystem>

#include "caught_log.h"
#include "content_folder.h"
#include "core/files.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/localisation/localized_asset.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

TEST(Language, IsTheNearestOneThatTheGameSpeaks) {
    using enum LanguageCode;
    const std::vector<std::string> spoken =
        std::exchange(LocalizationSettings::Get().m_availableLanguages,
                      {"EN", "DE", "PT-BR", "ES", "ES-MX", "ZH-CN", "ZH-TW", "RU"});
    VantorCore core;
    core.m_languageGroupings = {{"Traditional", {"ZH_HK", "ZH_TW"}},
                                {"Americas", {"ES-AR", "ES_419", "ES_MX"}}};
    core.m_disabledLanguages = {RU};
    struct Case {
        const char *name, *language, *country, *script;
        LanguageCode best;
    };
    const Case cases[] = {{"the very one", "zh", "tw", "", ZH_TW},
                          {"a relative", "es", "AR", "", ES_MX},
                          {"a relative, whatever the separator", "zh", "HK", "", ZH_TW},
                          {"by its script", "zh", "SG", "Hant", ZH_TW},
                          {"without its country", "de", "CH", "", DE},
                          {"of another country", "pt", "PT", "", PT_BR},
                          {"nothing near", "fi", "FI", "", EN},
                          {"no language", "", "DE", "", N}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(core.GetBestAvailableLanguageCode(c.language, c.country, c.script), c.best);
    }
    EXPECT_EQ(core.LanguageForLocale("pt", "BR"), PT_BR);
    EXPECT_EQ(core.LanguageForLocale("ru", "RU"), EN);
    EXPECT_EQ(core.LanguageForLocale("", ""), EN);
    LocalizationSettings::Get().m_availableLanguages = spoken;
}

TEST(Language, CodesAreReadInAnyCase) {
    const CaughtLog log;
    EXPECT_EQ(static_cast<int>(LocalizationSettings::GetLanguageEnum("pt-br")), 96);
    EXPECT_EQ(static_cast<int>(LocalizationSettings::GetLanguageEnum("ZU")), 148);
    EXPECT_EQ(LocalizationSettings::GetLanguageEnum("xx"), LanguageCode::N);
    EXPECT_EQ(log.errors, 1);
}

TEST(Language, EachOneHasATextForEveryKey) {
    std::vector<std::string> listed = Languages::Available();
    std::sort(listed.begin(), listed.end());
    std::vector<std::string> files = Resources::Names(TextTable::kFolder);
    std::erase(files, "Keys");  // the list of all texts
    EXPECT_EQ(listed, files);
    for (const std::string& code : listed) {
        const std::vector<std::string>& texts = Resources::Load<TextTable>(code)->texts;
        ASSERT_GE(texts.size(), 1682u) << code;
        EXPECT_EQ(texts[0], "");
        EXPECT_EQ(std::count(texts.begin() + 1, texts.begin() + 1681, ""), 0) << code;
    }
}

TEST(Language, FontsFallBackToTheUsualOne) {
    const Shared<Font> usual = Resources::Load<Font>("text");
    EXPECT_EQ(VantorCore::LocaliseFont("number", usual), Resources::Load<Font>("number"));
    EXPECT_EQ(VantorCore::LocaliseFont("brush", usual), usual);
}

TEST(Language, PicturesAreSwappedWhereTheLanguageHasItsOwn) {
    const auto sign = Make<Material>(Resources::Load<Shader>("ui"));
    Languages::SwitchTo("DE");
    const std::string folder = DataFolder() + "/signs";
    std::filesystem::create_directories(folder + "/textures");
    for (const char* name : {"stop", "stop_DE", "exit", "pits_EN"})
        WritePng(folder + "/textures/" + name + ".png", Pixels(2, 2));
    {
        const ContentFolder signs(folder);
        for (const auto& [picture, shown] : {std::pair{"stop", "stop_DE"}, {"exit", "exit"}}) {
            sign->Set("picture", Resources::Load<Texture>(picture));
            LocalizedAsset::LocalizeAsset(sign);
            EXPECT_EQ(sign->GetTexture("picture")->Name(), shown);
        }
        EXPECT_EQ(VantorCore::LocaliseAsset<Texture>("pits")->Name(), "pits_EN");
    }
    Languages::SwitchTo("EN");
    const CaughtLog log;
    LocalizedAsset::LocalizeAsset(Value());
    LocalizedAsset::LocalizeAsset(Value(7));
    EXPECT_EQ(log.errors, 2);
}

}  // namespace
}  // namespace torvex::game
