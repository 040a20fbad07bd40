// What the server keeps beside its database: its port, its keys, and switches of the operator.
#pragma once

#include "core/registry.h"

namespace torvex::backend {

struct Settings : Record {
    REGISTERED(Settings)
public:
    int32_t port = 0;                    // taken at the first start and kept, since a running game knows it
    std::string oldestApp = "0.0";       // older ones must update
    std::optional<DateTime> regionEnds;  // when the service ends in the players' region
    bool killDynamicAssets = false;      // games drop their downloaded tables
    // What the law of the players' region asks for.
    bool needsAgeGate = true, needsConsentForm = true, isCcpaRegion = false;

    static Shared<Settings> Load(const std::string& folder);
    void Save(const std::string& folder) const;
};

// Secrets are made at the first start, in files that only the user can read.
struct Keys {
    std::string server;  // signs tokens and receipts; never leaves the server
    // Seals a race's result together with the race's token; the game gets them with its login.
    std::string seal, vector;

    static Keys Load(const std::string& folder);  // throws Error when they can't be read or made
};

}  // namespace torvex::backend
