// For the providers themselves: their settings, and calls to a service that may fail.
#pragma once

#include "core/type_names.h"
#include "platform/analytics/providers.h"
#include "platform/analytics/services.h"

namespace torvex::game {

// The settings in the form of that provider; throws Error when it has none.
template <class Wanted>
Shared<Wanted> Required(const Shared<AnalyticsProviderConfiguration>& configuration,
                        const IAnalyticsProvider& provider) {
    const Shared<Wanted> wanted = configuration.As<Wanted>();
    if (!wanted) throw Error(provider.GetProviderName() + " has no configuration");
    return wanted;
}

template <class T>
std::string Text(const T& value) {
    return Format("{0}", value);
}

// What the service throws is logged.
void Send(const std::shared_ptr<IEventService>& service, std::string_view call, const std::string& name = "",
          const ObjectPayload& payload = {});

template <class Strategy, class Asset>
void AnalyticsProvider::TryLoadSettingsForConfiguration(const char* name) {
    RegistrationName = name;
    Provider = [] { return std::make_shared<Strategy>(); };

    std::vector<Shared<Settings>> assets;
    for (const std::string& file : Resources::Names(DataAsset::kFolder))
        if (Resources::PathOf(DataAsset::kFolder, file).find("/VantorAnalytics/") != std::string::npos)
            if (const auto asset = Resources::Load<DataAsset>(file).As<Asset>()) assets.push_back(asset);
    Configuration = ChooseConfiguration(assets, name, GetPlatformType());
    if (!Configuration)
        Debug::Log("No matching configuration not found for {0}", TypeUtils::Name(TypeNameOf<Strategy>()));
}

}  // namespace torvex::game
