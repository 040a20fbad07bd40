// Which languages the game speaks, and how their codes are written. It is content/data/LocalizationSettings.yaml.
#pragma once

#include "engine/resource/resources.h"

namespace torvex {

// N is no language.
// clang-format off
ENUM(LanguageCode, int32_t,
    N, AA, AB, AF, AM, AR, AS, AY, AZ, BA, BE, BG, BH, BI, BN, BO, BR, CA, CO, CS, CY, DA, DE, DZ, EL, EN, EO, ES,
    ES_MX, ES_419, ET, EU, FA, FI, FJ, FO, FR, FY, GA, GD, GL, GN, GU, HA, HI, HE, HR, HU, HY, IA, ID, IE, IK, IN,
    IS, IT, IU, IW, JA, JI, JW, KA, KK, KL, KM, KN, KO, KS, KU, KY, LA, LN, LO, LT, LV, MG, MI, MK, ML, MN, MO, MR,
    MS, MT, MY, NA, NE, NL, NO, OC, OM, OR, PA, PL, PS, PT, PT_BR, PT_PT, QU, RM, RN, RO, RU, RW, SA, SD, SG, SH,
    SI, SK, SL, SM, SN, SO, SQ, SR, SS, ST, SU, SV, SW, TA, TE, TG, TH, TI, TK, TL, TN, TO, TR, TS, TT, TW, UG, UK,
    UR, UZ, VI, VO, WO, XH, YI, YO, ZA, ZH, ZH_CN, ZH_TW, ZU)
// clang-format on

class LocalizationSettings : public DataAsset {
    REGISTERED(LocalizationSettings)
public:
    static LocalizationSettings& Get();

    // "pt-br" is PT_BR. N, with an error, for a text that names no language.
    static LanguageCode GetLanguageEnum(const std::string& language);
    // The language that the game has for it, or N. Both texts in capitals; the country may be empty.
    static LanguageCode GetLanguageEnumIfAvailable(const std::string& language, const std::string& country,
                                                   bool anyCountry);
    static std::string TextOf(LanguageCode code);  // "PT-BR"
    static bool IsAvailable(const std::string& code);

    // The font file whose letters that language prefers to those of the other helping fonts; empty for most.
    const std::string& FontNameOf(const std::string& code) const;

    // What the build makes the texts from: each sheet, and in the same place its folder in content.
    std::vector<std::string> sheetTitles, spreadsheetIDs;
    std::vector<std::string> m_availableLanguages;
    bool useSystemLanguagePerDefault = true;
    std::string defaultLangCode = "EN";
    std::string languageCountrySeparator = "-";  // one character
    // These languages share characters, but draw them differently.
    std::string m_japaneseFontName, m_koreanFontName, m_chineseCNFontName, m_chineseTWFontName;
};

std::string InCapitals(std::string code);

}  // namespace torvex
