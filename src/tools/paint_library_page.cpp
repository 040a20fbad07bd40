// The developer page that writes the paint library into sheets.
#include "engine/app/time_utils.h"
#include "engine/devgui/pages.h"
#include "engine/store/data_folder.h"
#include "game/data/data_source.h"
#include "game/data/looks/car_paint_library.h"

namespace torvex::game {
namespace {

// The method pointer decides which sheet the button saves. The button is drawn on each call, but
// the library is loaded only after a press, and if that fails nothing is saved.
void ExportButton(const char* label, void (CarPaintLibrary::*save)(const std::string&, DateTime) const) {
    if (!Gui::Button(label, Width(300))) return;
    if (const auto library =
            DatabaseAssetUtility::TryLoadDatabaseAsset<CarPaintLibrary>(CarPaintLibrary::ResourceName))
        ((*library).*save)(DataFolder(), TimeUtils::Now());
}

// The page is added while globals are initialised; the constant exists just to make that call.
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Paint Library", [] {
    ExportButton("Save finishes to CSV", &CarPaintLibrary::SaveFinishesToCSV);
    ExportButton("Save colours to CSV", &CarPaintLibrary::SaveColorsToCSV);
    ExportButton("Save colour groups to CSV", &CarPaintLibrary::SaveColorGroupsToCSV);
});

}  // namespace
}  // namespace torvex::game
