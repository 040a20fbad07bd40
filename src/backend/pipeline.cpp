/*
 * Takes each batch of requests through one database transaction: Run collects the replies,
 * commits, and then hands them out, serves the club sockets and clears deleted players from the
 * copies. Answer serves some fixed paths itself and sends the others to a route. RunRoute checks
 * the token, the nonce, the token's end, the player and the app's version, in this order, before
 * Handle calls the handler in a savepoint. A record that can't be read leaves RunRoute as an
 * exception, and RunWithCopy repeats the request with the player's rows from a copy.
 */
#include "backend/pipeline.h"

#include <charconv>
#include <chrono>
#include <cstdlib>

#include "backend/clock_correction.h"
#include "backend/ghosts.h"
#include "backend/news.h"
#include "backend/pages.h"
#include "backend/player_rows.h"
#include "backend/promotions.h"
#include "backend/season.h"
#include "backend/table_check.h"
#include "core/log.h"
#include "core/text.h"

namespace torvex::backend {
namespace {

using ProfileResponse = game::Vantor::ServerResponses::BaseResponse<game::TorvexRacingUserAppProfile>;

constexpr int64_t kRefreshable = 30 * 86'400;  // seconds after its end in which a token can be refreshed
constexpr int kKeptAnswers = 8;                // for each device

bool Allows(Access access, TokenKind kind) {
    switch (access) {
        case Access::Open: return true;
        case Access::Registering: return kind == TokenKind::Register;
        case Access::LoggingIn: return kind == TokenKind::Login || kind == TokenKind::Access;
        // Both need an access token. They differ in RunRoute, where Refreshing also takes one that
        // has ended within the last kRefreshable seconds.
        case Access::Refreshing:
        case Access::Player: return kind == TokenKind::Access;
    }
    return false;
}

// The game scans this text by position, so no blank stands in it.
std::string Message(const std::string& text) {
    std::string body = "{\"message\":";
    WriteJsonText(body, text);
    return body + ",\"serverId\":\"local\"}";
}

// Major and minor number of "1.42.00".
std::pair<int, int> Version(const std::string& text) {
    // Without a dot this is the text's size and the minor number is 0, so "2" gives {2, 0}. For
    // "1.42.00" the second atoi starts at "42.00" and stops at the next dot, so the last part is
    // ignored.
    const size_t dot = std::min(text.find('.'), text.size());
    return {std::atoi(text.c_str()), dot < text.size() ? std::atoi(text.c_str() + dot + 1) : 0};
}

void CheckState(const Player& player) {
    // Not a refusal: RunRoute turns this error into an UnreadableRecord, so that RunWithCopy looks
    // for a copy of the player.
    if (player.state == PlayerState::Unreadable) throw JsonError("his own row");
    if (player.state == PlayerState::Deleted) Refuse(410, "This account was deleted");
    if (player.state == PlayerState::Banned) Refuse(403, "This account is banned");
}

// "%20" becomes a blank. A plus stays: tokens have it.
std::string DecodePercents(std::string_view text) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        uint8_t byte = 0;
        const char* digits = text.data() + i + 1;
        // Two characters must follow the percent sign and both must be hex digits, else from_chars
        // stops early and the sign stays as it is. "%20" gives the byte 32, but "%2G" and a final
        // "%2" are kept as text.
        const bool isEscape = text[i] == '%' && i + 2 < text.size() &&
                              std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
        decoded += isEscape ? static_cast<char>(byte) : text[i];
        if (isEscape) i += 2;
    }
    return decoded;
}

// Whose nonces these are: the player's, or the device's before it has one.
std::string Owner(const Token& token) { return token.userId.empty() ? token.deviceId : token.userId; }

}  // namespace

// The members are built in the order of their declaration in the class, not of this list. Keep
// m_backups before m_store there, and m_store and m_tables before the clubs that refer to them.
Pipeline::Pipeline(const Setup& setup)
    : m_setup(setup),
      m_settings(Settings::Load(setup.dataFolder)),
      m_keys(Keys::Load(setup.dataFolder)),
      m_tables(setup.tableFolder),
      m_published(setup.dataFolder, m_settings->killDynamicAssets),
      m_backups(setup.dataFolder),
      m_store(setup.dataFolder + "/torvex.db", setup.isDeveloper),
      m_clubs(m_store, m_tables),
      m_clubSockets(m_clubs, m_tables) {
    m_tables.ReadWordLists();
    // After a start from a copy, every player whose data is valid JSON gets the time of that copy
    // in his data. The others are left out because json_set fails on malformed JSON, which would
    // stop the whole update.
    if (const auto& copied = m_backups.RestoredFrom())
        m_store.Do(
            "UPDATE player SET data = json_set(data, '$.restoredFrom', ?) WHERE json_valid(data) /* full "
            "scan */",
            copied->ToIso());
    for (const Guid& club : m_clubs.Unreadable()) RestoreClub(club);
    // A deleted player who still has a seed was not yet removed from all copies when the last run
    // ended. He is queued here, and the first call of Run goes on with him.
    m_store.Each(
        "SELECT id FROM player WHERE state = ? AND seed <> x'' /* full scan */",
        [&](const Row& row) { m_deleted.push_back(row.Id(0)); }, static_cast<int>(PlayerState::Deleted));

    // Last: a restored save must be noted even when this ends the start.
    Call call(m_store, m_tables, m_published, m_keys, m_clubs, Now());
    try {
        CheckTables(call);
    } catch (const std::exception& error) {
        if (Debug::isDebugBuild) throw;  // whoever writes the sheets
        LogError(std::string("a wrong cell in the sheets: ") + error.what());
    }
}

void Pipeline::RestoreClub(const Guid& club) {
    std::string outcome = "its members are in none";
    try {
        // FindCopy offers the copies until the function returns true, so the club takes its record
        // from the first one that Restore accepts. If none does, the outcome set above stands.
        if (m_backups.FindCopy([&](Store& copy, DateTime) { return m_clubs.Restore(club, copy); }))
            outcome = "it goes on with a copy";
    } catch (const std::exception& error) {  // such as a full disk; the others can play
        outcome = error.what();
    }
    LogError(Format("the record of club {0} can't be read: {1}", club, outcome));
}

// Token ends, the time given to handlers and the server time in responses all come from here, so
// moving m_clockAhead moves them together.
DateTime Pipeline::Now() const {
    const auto time = std::chrono::system_clock::now().time_since_epoch();
    return DateTime::FromUnixSeconds(std::chrono::duration<double>(time).count() + m_clockAhead);
}

// Replies are held back until the commit has succeeded. A client therefore never hears of a change
// that a crash could still undo.
void Pipeline::Run(std::vector<Waiting> requests) {
    std::vector<HttpReply> replies;
    m_store.Begin();
    // A socket event without an answer function still gets an empty reply, which keeps replies[i]
    // in step with requests[i] further down.
    for (const Waiting& waiting : requests)
        replies.push_back(waiting.answer ? Answer(waiting.request) : HttpReply());
    // This comes before the commit and before any answer. _Exit runs no destructors, so neither
    // the store nor the backups do any closing work on the way out.
    if (m_store.IsDamaged()) {
        LogError("the database is damaged; the server ends, and begins anew with a copy");
        m_backups.ReportDamage();
        std::_Exit(3);
    }
    try {
        m_store.Commit();
    } catch (const std::exception& error) {
        // The changes may be in the file all the same, so nobody may be told yes or no. After a restart the game asks
        // again and gets the truth.
        LogError(std::string("a commit failed, the server ends: ") + error.what());
        std::_Exit(3);
    }
    for (size_t i = 0; i < requests.size(); ++i)
        if (requests[i].answer) requests[i].answer(std::move(replies[i]));

    // Follows the commit, so the sockets are told of what is stored and not of changes that might
    // still be lost.
    TellClubs(requests);
    // The exchange empties the list before the work starts, so each player queued by the
    // constructor or RunRoute is handled once in a run.
    for (const Guid& player : std::exchange(m_deleted, {})) DeleteFromCopies(player);
}

// Else a copy that takes over would bring him back. The database's log keeps nothing of him either. His seed goes last:
// while it is there, the next start goes on with this.
void Pipeline::DeleteFromCopies(const Guid& player) {
    // Matches only where the player has a row that isn't marked as deleted. A copy that already
    // had this change no longer matches, so repeating the work after an interrupted run does no
    // harm.
    const std::string isThere = Format("SELECT 1 FROM player WHERE id = '{0}' AND state <> {1}", player,
                                       static_cast<int>(PlayerState::Deleted));
    m_backups.ChangeCopies(isThere, [&](Store& copy) {
        // These clubs belong to the copy. With m_clubs, the deletion would change the live clubs
        // instead.
        Clubs clubs(copy, m_tables);
        DeletePlayer(copy, clubs, player, Now());
    });
    try {
        // An empty seed is what the constructor's query leaves out, so from here on no later start
        // queues him again. The checkpoint then moves the log into the database file and cuts the
        // log to zero bytes.
        m_store.Do("UPDATE player SET seed = x'' WHERE id = ?", player);
        m_store.Do("PRAGMA wal_checkpoint(TRUNCATE)");
    } catch (const Error& error) {  // the next start does it
        LogWarning(error.what());
    }
}

// Nobody waits for this, so a fault only costs the news.
void Pipeline::TellClubs(const std::vector<Waiting>& batch) {
    const DateTime now = Now();
    try {
        // Changed clubs are refreshed before the batch's own socket events, and both use the same
        // time.
        for (const Guid& club : m_clubs.TakeChanged()) m_clubSockets.Refresh(club, now);
        for (const Waiting& waiting : batch)
            if (waiting.socket) HandleSocket(waiting, now);
    } catch (const std::exception& error) {
        LogError(std::string("clubs: ") + error.what());
    }
}

void Pipeline::HandleSocket(const Waiting& waiting, DateTime now) {
    constexpr uint16_t kPolicyViolation = 1008;
    switch (waiting.event) {
        case SocketEvent::None: return;
        case SocketEvent::Opened:
            try {
                // Answer checked this request before it replied 101, but the event comes
                // separately, so the token and the player are checked again and the owner is taken
                // from this second check.
                return m_clubSockets.Open(waiting.socket, OwnerOfSocket(waiting.request), now);
            } catch (const Refusal&) {  // the token ended just now
                return waiting.socket->Close(kPolicyViolation);
            }
        case SocketEvent::Received: return m_clubSockets.Receive(waiting.socket, waiting.request.body, now);
        case SocketEvent::Due: return m_clubSockets.Refresh(waiting.socket, now);
        case SocketEvent::Closed: return m_clubSockets.Close(waiting.socket, now);
    }
}

// A socket can't send headers of its own, so they come in the query.
SocketOwner Pipeline::OwnerOfSocket(const HttpRequest& request) {
    HttpRequest withHeaders = request;
    for (const std::string& pair : Split(request.query, '&')) {
        // A pair without an equals sign becomes a name with an empty value. The min here and below
        // keeps substr within the text, since a start beyond its end would throw.
        const size_t sign = std::min(pair.find('='), pair.size());
        std::string name = pair.substr(0, sign);
        // Header names are looked up in lower case here, so a query name in another case would not
        // be found. The unsigned char matters because tolower is undefined for negative values.
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
        withHeaders.headers[name] = DecodePercents(pair.substr(std::min(sign + 1, pair.size())));
    }
    const Shared<Token> token = CheckToken(Access::Player, withHeaders);
    // CheckToken doesn't look at the end of a token, so it is done here, and without the extra
    // time that refreshing gets.
    if (token->expires < static_cast<int64_t>(Now().ToUnixSeconds())) Refuse(401, "Expired token");
    const auto player = Player::Load(m_store, Guid::Parse(token->userId).value_or(Guid()));
    if (!player) Refuse(401, "Expired token");
    CheckState(*player);
    CheckApp(withHeaders);
    return {player->id, token->deviceId};
}

HttpReply Pipeline::Answer(const HttpRequest& request) {
    // Ghost paths differ in their last part, so a forced answer for them is kept under the single
    // name "ghosts". Other paths are looked up as they are.
    const bool isGhost = request.method == "GET" && request.path.starts_with("ghosts/");
    // A forced answer comes before every check and leaves no line in the log.
    if (const auto forced = m_forced.find(isGhost ? "ghosts" : request.path); forced != m_forced.end())
        return forced->second;
    const auto start = std::chrono::steady_clock::now();
    HttpReply reply;
    const Route* route = nullptr;
    try {
        // Browsers add an Origin header to requests that a page makes across sites, and to its
        // POST requests, so such calls end here before any path is looked at.
        if (!request.Header("origin").empty()) Refuse(403, "Web pages can't play");
        // Each substr skips the prefix that was just tested, so its number must change with the
        // text: "tables/" has 7 characters. Paths served directly return at once and skip the log
        // line at the end, unless they are refused or fail.
        if (request.method == "GET" && request.path.starts_with("tables/"))
            return ServeTable(request.path.substr(7));
        if (request.method == "GET" && request.path.starts_with("pages/"))
            return ServePage(m_tables, request.path.substr(6), request.Header("accept-language"));
        if (request.method == "GET" && request.path.starts_with("api/cmp/cmp_restrictions/"))
            return ServeRegionRules();
        if (isGhost) return ServeGhost(m_store, m_tables, request.path.substr(7));
        if (request.method == "GET" && request.path == "club") {
            // The owner isn't kept. The reply 101, Switching Protocols, only lets the socket open;
            // HandleSocket registers it when the Opened event arrives.
            OwnerOfSocket(request);  // refuses a bad token
            return {101};
        }
        if (request.method == "GET" && request.path.starts_with("campaigns/v1/pictures/"))
            return ServeNewsPicture(m_tables, request.path.substr(22));
        if (request.method == "POST" && request.path == "campaigns/v1/getCampaignsById")
            return ServeCampaigns(m_tables, request.body, request.Header("host"));
        if (request.method == "GET" && request.path == "promotions/v1/games")
            return ServePromotedGames(m_tables, request.Header("host"));
        if (request.method == "GET" && request.path.starts_with("promotions/v1/pictures/"))
            return ServeGamePicture(m_tables, request.path.substr(23));
        // Kept outside the try so that the log can name the route after a failure. When FindRoute
        // refuses, it stays null and the log shows "?".
        route = &FindRoute(request);
        try {
            RunRoute(*route, request, reply);
        } catch (const UnreadableRecord& record) {
            // Called inside the outer try, so the refusal with which RunWithCopy gives up also
            // becomes a normal reply.
            RunWithCopy(record, *route, request, reply);
        }
    } catch (const Refusal& refusal) {
        reply = {refusal.status, Message(refusal.message)};
    } catch (const std::exception& error) {
        LogError((route ? route->Name() : "?") + ": " + error.what());
        reply = {500, Message("The server has a fault")};
    }
    const auto microseconds =
        std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - start);
    LogInfo(request.method + " " + (route ? route->Name() : "?") + " " + std::to_string(reply.status) + " " +
            std::to_string(microseconds.count()) + " us");
    return reply;
}

// Needs no login: the game downloads it with a plain request.
HttpReply Pipeline::ServeTable(const std::string& hash) const {
    const std::string* text = m_published.TextOf(hash);
    if (!text) Refuse(404, "There is no such table");
    return {200, *text};
}

// The game asks for them before it knows its player.
HttpReply Pipeline::ServeRegionRules() const {
    const JsonObject rules{{"serverId", std::string("local")},
                           {"requestId", Guid::Random().ToString()},
                           {"serverTime", Now().ToIso()},
                           {"IsCMPRequired", m_settings->needsConsentForm},
                           {"IsInCCPARegion", m_settings->isCcpaRegion},
                           {"IsAgeGateRequired", m_settings->needsAgeGate}};
    return {200, ToJson(rules)};
}

const Route& Pipeline::FindRoute(const HttpRequest& request) const {
    const Route* route = m_routes.Find(request);
    // Outside developer mode a developers' route gives the same answer as an unknown path. A known
    // route without a handler has its own message below.
    if (!route || (route->IsForDevelopers() && !m_setup.isDeveloper)) Refuse(404, "There is no such request");
    if (!route->handler) Refuse(404, "This feature isn't available yet");
    return *route;
}

// The player goes on with the newest copy in which all can be read that he asks for. When there is none, nothing changes:
// another version of this program may read it.
void Pipeline::RunWithCopy(const UnreadableRecord& record, const Route& route, const HttpRequest& request,
                           HttpReply& reply) {
    const Guid& player = record.player;
    LogError(Format("{0}: player {1} has a record that can't be read: {2} {3} {4}", route.Name(), player,
                    record.kind, record.id, record.what()));
    int copies = 0;
    // Tries one copy and says whether the request worked with it. RunRoute turns most refusals
    // into a reply and returns normally, so a refused request counts as working too: the point is
    // that all could be read.
    const auto works = [&](Store& copy, DateTime copied) {
        // A program that misreads a kind of record must take nobody back to the time when he had none. What came in the last
        // game is only in the newest copy, though, and that may be of this start and have the same fault.
        const bool mayLackIt = ++copies <= 2 || record.kind.empty();
        if (!mayLackIt && !copy.One(
                              "SELECT 1 FROM item WHERE player = ? AND kind = ? AND id = ?",
                              [](const Row&) {}, player, record.kind, record.id))
            return false;
        try {
            // Restoring and repeating share one savepoint. If something is still unreadable, the
            // exception undoes the restored rows too, and the next copy starts from the same state
            // as this one.
            m_store.InSavepoint([&] {
                RestorePlayer(m_store, copy, player, copied);
                RunRoute(route, request, reply);
            });
        } catch (const JsonError&) {
            return false;
        }
        LogError(Format("player {0} goes on with the copy of {1:u}", player, copied));
        return true;
    };
    // Once no copy has helped, the search isn't repeated for each further request of this player.
    // The set lives in memory, so the next start tries the copies again.
    if (!m_beyondHelp.contains(player) && m_backups.FindCopy(works)) return;
    m_beyondHelp.insert(player);
    Refuse(426, "This version can't read what you have stored");
}

void Pipeline::RunRoute(const Route& route, const HttpRequest& request, HttpReply& reply) {
    // Null only for an open route; in all other cases there is a token or this has thrown. That is
    // why the token is tested before each use below.
    const Shared<Token> token = CheckToken(route.access, request);
    const std::string nonce = request.Header("vantor-nonce");
    // Only a request that changes something and has a token is bound to its nonce. Others may be
    // repeated freely, and their answers aren't stored.
    const bool isOnce = token && route.effect == Effect::Changes;

    // Before the token's end is looked at: a request that was done must not be done again after a refresh.
    Shared<Record> answer;
    if (isOnce) {
        if (!Guid::Parse(nonce)) Refuse(400, "The request has no nonce");
        answer = AnsweredBefore(*token, nonce, route);
    }
    // Must come before the time is read, as it can move the clock. The token's end and the handler
    // then see the simulated time.
    if (m_setup.isDeveloper) FollowSimulatedTime(request);
    const DateTime now = Now();
    const auto seconds = static_cast<int64_t>(now.ToUnixSeconds());
    // A token that ended 10 days ago can still be refreshed, one that ended 31 days ago can't. On
    // other routes the grace is 0.
    const int64_t grace = route.access == Access::Refreshing ? kRefreshable : 0;
    if (token && !answer && token->expires + grace < seconds) Refuse(401, "Expired token");

    Call call(m_store, m_tables, m_published, m_keys, m_clubs, now);
    call.token = token;
    call.http = &request;
    call.regionEnds = m_settings->regionEnds;
    call.moveClock = [this](double seconds) { m_clockAhead += std::max(seconds, 0.0); };
    // Status 200 just removes the forced answer, so the path works normally again. Any other
    // status replaces what was there.
    call.forceAnswer = [this](const std::string& path, int status, const std::string& message, double delay) {
        m_forced.erase(path);
        if (status != 200) m_forced[path] = {status, Message(message), "application/json", delay};
    };
    try {
        // A token without a user id, as a device has before it gets a player, leaves call.player
        // as it was made.
        if (token && !token->userId.empty()) LoadPlayer(call, answer != nullptr);
        CheckApp(request);

        // A repeated request skips its body and its handler. It goes straight to the envelope with
        // the stored answer.
        if (!answer) {
            call.body = DecodeBody(*route.endpoint, request);
            answer = Handle(route, call, isOnce ? nonce : "", reply);
            // No answer means that Handle has already filled the reply with a refusal whose
            // changes are kept.
            if (!answer) return;
            // Only queued, since the deletion isn't committed yet. Run clears the copies after the
            // commit.
            if (call.player.state == PlayerState::Deleted) m_deleted.push_back(call.player.id);
        }
    } catch (const Refusal& refusal) {
        reply = {refusal.status, Message(refusal.message)};
        return;
    } catch (const UnreadableRecord&) {
        throw;
    } catch (const JsonError& error) {
        throw UnreadableRecord(error.what(), call.player.id);
    }
    // Done for new and repeated answers alike. Handle stores the answer before this, so a repeated
    // one still carries a new request id, the present time and the player's present profile.
    AddEnvelope(*answer, call);
    reply.body = ToJson(*answer);
}

void Pipeline::LoadPlayer(Call& call, bool isRepeated) {
    const auto player = Player::Load(m_store, Guid::Parse(call.token->userId).value_or(Guid()));
    if (!player) Refuse(401, "Expired token");
    call.player = *player;
    if (!call.token->language.empty()) call.player.data->language = call.token->language;
    // When the response to a deletion is lost, the game asks again for an account that is already
    // deleted. Such a repeated request must pass to get its stored answer; a new one is refused.
    if (!isRepeated || player->state != PlayerState::Deleted) CheckState(*player);
    m_store.InSavepoint([&] { CorrectStoredTimes(call); });
    call.SettleFuel();
}

// All of the handler's changes are kept, or none.
Shared<Record> Pipeline::Handle(const Route& route, Call& call, const std::string& nonce, HttpReply& reply) {
    Shared<Record> answer;
    m_store.InSavepoint([&] {
        try {
            const Shared<Record> made = route.handler(call);
            // Changes to call.player are only in memory until this Save. After a route that
            // doesn't change anything, they are dropped.
            if (call.player.id.IsValid() && route.effect == Effect::Changes) {
                StoreSeason(call, *made);
                call.player.data->lastSeen = call.Now();
                call.player.Save(m_store);
            }
            // In the same savepoint as the changes, so there is never a stored change without its
            // answer, or an answer whose change was undone.
            if (!nonce.empty()) Remember(*call.token, nonce, route.Name(), ToJson(*made));
            answer = made;
        } catch (const Refusal& refusal) {
            // Swallowing the refusal lets the savepoint end normally, so what the handler wrote to
            // the store stays. Saving the player and remembering the nonce are skipped, so the
            // same nonce would run the handler again.
            if (!refusal.keepsChanges) throw;
            reply = {refusal.status, Message(refusal.message)};
        }
    });
    return answer;
}

void Pipeline::CheckApp(const HttpRequest& request) const {
    const std::string& app = request.Header("vantor-app-version");
    // Pairs compare by major and then minor number: 1.9 is older than 1.42, and 1.42.00 equals
    // 1.42.05. A request without the header passes.
    if (!app.empty() && Version(app) < Version(m_settings->oldestApp)) Refuse(426, "The game is too old");
}

Shared<Token> Pipeline::CheckToken(Access access, const HttpRequest& request) const {
    if (access == Access::Open) return nullptr;
    const std::string& header = request.Header("authorization");
    constexpr std::string_view kBearer = "Bearer ";
    // A header without "Bearer " is treated like a token that fails its check. The end of the
    // token is left to the callers, as a stored answer may still be given after it.
    const auto token = header.starts_with(kBearer)
                           ? Token::Check(std::string_view(header).substr(kBearer.size()), m_keys.server)
                           : nullptr;
    if (!token) Refuse(401, "Expired token");
    if (!Allows(access, token->kind)) Refuse(401, "Incorrect scope");
    return token;
}

Shared<Record> Pipeline::AnsweredBefore(const Token& token, const std::string& nonce, const Route& route) {
    Shared<Record> answer;
    const auto read = [&](const Row& row) {
        // A nonce stands for one request only. Giving the stored answer of another route would
        // hand the game a response of the wrong type.
        if (row.Text(0) != route.Name()) Refuse(409, "This nonce belongs to another request");
        try {
            answer = game::ParseRecord(route.endpoint->response, row.Text(1));
        } catch (const JsonError&) {
            // Running the handler again would make the change twice, so an answer that can't be
            // parsed is refused instead. Null is returned only when the nonce is unknown.
            Refuse(409, "This was done, but its response is lost");
        }
    };
    m_store.One("SELECT path, answer FROM answered WHERE player = ? AND nonce = ?", read, Owner(token),
                nonce);
    return answer;
}

void Pipeline::Remember(const Token& token, const std::string& nonce, const std::string& path,
                        const std::string& answer) {
    int64_t number = 1;
    // Numbers count up separately for each device and start at 1, as coalesce turns the missing
    // maximum into 0.
    m_store.One(
        "SELECT coalesce(max(number), 0) + 1 FROM answered WHERE device = ?",
        [&](const Row& row) { number = row.Number(0); }, Blob{token.deviceId});
    m_store.Do("INSERT INTO answered (player, nonce, device, number, path, answer) VALUES (?, ?, ?, ?, ?, ?)",
               Owner(token), nonce, Blob{token.deviceId}, number, path, answer);
    // With 8 kept answers, storing number 9 deletes number 1 and leaves 2 to 9. A request repeated
    // after that is taken for a new one.
    m_store.Do("DELETE FROM answered WHERE device = ? AND number <= ?", Blob{token.deviceId},
               number - kKeptAnswers);
}

// A headless game runs faster than the world. The clock only ever moves forward.
void Pipeline::FollowSimulatedTime(const HttpRequest& request) {
    // A header that is absent or can't be parsed changes nothing. If it is 60 seconds ahead of
    // Now, 60 is added and both agree; a time in the past adds 0.
    if (const auto time = DateTime::ParseIso(request.Header("vantor-simulated-time")))
        m_clockAhead += std::max((*time - Now()).TotalSeconds(), 0.0);
}

// A repeated login may have led to another player than the one who asked.
Player Pipeline::OwnerOf(const std::string& accessToken, const Player& player) {
    const Shared<Token> token = Token::Check(accessToken, m_keys.server);
    const Guid owner = token ? Guid::Parse(token->userId).value_or(Guid()) : Guid();
    // For the player who asked, the one in memory is used and no row is read. If the token fails
    // its check or its player can't be loaded, he is also the fallback.
    return owner == player.id ? player : Player::Load(m_store, owner).value_or(player);
}

void Pipeline::AddEnvelope(Record& answer, const Call& call) {
    // The casts ask which kinds of response this is, independently of each other, so one answer
    // can get several of these parts.
    if (auto* response = dynamic_cast<game::VantorResponse*>(&answer)) {
        response->serverId = "local";
        response->requestId = Guid::Random();
        response->serverTime = Now().ToIso();
    }
    // The login answer must have its access token by now, since the profile is that of the token's
    // owner.
    if (auto* login = dynamic_cast<game::LoginResponse<game::TorvexRacingUserAppProfile>*>(&answer))
        login->user = OwnerOf(*login->accessToken, call.player).Profile();
    if (auto* response = dynamic_cast<ProfileResponse*>(&answer)) response->user = call.player.Profile();
    if (auto* response = dynamic_cast<game::BaseResponse*>(&answer))
        response->currentContentVersion = m_published.VersionFor(call.http->Header("vantor-hash-version"));
}

}  // namespace torvex::backend
