/*
 * Stores reports for the backend as files named by their nonce, and takes them out again for
 * sending. Those whose file couldn't be written wait in a map under the same path, so whatever
 * adds or removes a report has to deal with both places.
 */
#include "game/base/kept_requests.h"

#include <filesystem>

#include "core/crypto.h"
#include "core/files.h"
#include "engine/store/data_folder.h"
#include "game/base/login_manager.h"

namespace torvex::game {
namespace {

std::string Folder() { return DataFolder() + "/unanswered"; }

std::map<std::string, Shared<KeptRequest>> g_unwritten;  // by the path that has no room for it

}  // namespace

DESCRIBE(KeptRequest, Record) { MEMBER_KEYS(nonce, player, path, payload, file); }

Shared<KeptRequest> KeptRequest::Keep(const EncodedRequest& request) {
    if (!VantorBackend::Exists() || LoginManager::UserId().empty()) return nullptr;
    const Value* race = request.payload.Find("raceToken");
    const auto kept = Make<KeptRequest>();
    // A missing token, or one that is no Guid, gives a random nonce and so a file of its own.
    kept->nonce = Guid::Parse(race ? race->As<std::string>() : "").value_or(Guid::Random());
    kept->player = LoginManager::UserId();
    kept->path = request.path;
    kept->payload = ToJson(request.payload);
    if (request.file) kept->file = ToBase64(*request.file);
    kept->storedIn = Folder() + "/" + kept->nonce.ToString();
    // Once the file is written the entry in memory must go, because OfPlayer() prefers it to the
    // file.
    if (ReplaceFile(kept->storedIn, ToJson(*kept), FileAccess::OwnerOnly))
        g_unwritten.erase(kept->storedIn);
    else
        g_unwritten[kept->storedIn] = kept;
    return kept;
}

std::vector<Shared<KeptRequest>> KeptRequest::OfPlayer() {
    std::vector<Shared<KeptRequest>> requests;
    for (const auto& [path, kept] : g_unwritten)
        if (kept->player == LoginManager::UserId()) requests.push_back(kept);
    for (const std::string& path : FilesBelow(Folder())) {
        if (g_unwritten.contains(path)) continue;  // an older copy
        try {
            const auto kept = ParseJson<KeptRequest>(ReadFile(path).value_or(""));
            // Another player's report is passed over but not deleted, so it is still there when he
            // logs in again.
            if (!kept || kept->player != LoginManager::UserId()) continue;
            kept->storedIn = path;
            requests.push_back(kept);
        } catch (const Error& error) {
            Debug::LogException(error, "reading {0}; what it reports is lost", path);
            // Removed so that the same file doesn't fail again at each call.
            std::filesystem::remove(path);
        }
    }
    return requests;
}

void KeptRequest::DropAll() {
    g_unwritten.clear();
    std::filesystem::remove_all(Folder());
}

EncodedRequest KeptRequest::Encoded() const {
    return {path, ParseAnyJson(payload).As<JsonObject>(), file ? FromBase64(*file) : std::nullopt};
}

void KeptRequest::DropAfter(int status) const {
    const bool isRefused = status == 400 || status == 404 || status == 409;
    if (isRefused) Debug::LogError("{0}: the backend refuses the report for good, it is dropped.", path);
    std::error_code missing;
    // 200, 400, 404 and 409 settle a report; after a 401 or a 500, for example, it is kept.
    if (status != 200 && !isRefused) return;
    // Given an error code, the removal reports failure without throwing, so the entry in memory is
    // erased in any case.
    std::filesystem::remove(storedIn, missing);
    g_unwritten.erase(storedIn);
}

}  // namespace torvex::game
