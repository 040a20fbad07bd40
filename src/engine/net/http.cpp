/*
 * Runs HTTP requests with libcurl on a thread of their own and brings the answers back to the main
 * thread. Send files the answer function under a ticket in g_waiting and hands a Transfer to
 * Network, whose loop starts new transfers, drives the running ones and ends those that are done.
 * End posts the answer to the main thread, which looks the ticket up again. The two threads share
 * only the queue of new transfers, the ending flag and the progress of each transfer.
 */
#include "engine/net/http.h"

#include <curl/curl.h>

#include <atomic>
#include <mutex>
#include <thread>

#include "engine/app/clock.h"
#include "engine/app/main_thread.h"
#include "engine/net/loopback.h"

namespace torvex {
namespace {

// Everything one request needs while it runs. The library holds bare pointers into it, so it must
// stay at its address until its handle is cleaned up; moving the unique_ptr leaves it in place.
struct Transfer {
    Http::Ticket ticket;
    HttpRequest request;
    HttpResponse answer;
    std::shared_ptr<std::atomic<float>> progress;
    curl_slist* headers = nullptr;
    char error[CURL_ERROR_SIZE] = "";

    ~Transfer() { curl_slist_free_all(headers); }
};

// Answers that somebody still waits for. Main thread only.
struct Waiting {
    std::function<void(const HttpResponse&)> answer;
    // Shared with the Transfer, so the network's thread can go on writing it after Cancel has
    // erased this entry.
    std::shared_ptr<std::atomic<float>> progress = std::make_shared<std::atomic<float>>(0);
    Clock::Hold hold;
};
std::map<Http::Ticket, Waiting> g_waiting;

size_t TakeBody(char* bytes, size_t size, size_t count, void* target) {
    Transfer& transfer = *static_cast<Transfer*>(target);
    // An answer of exactly the largest size still passes. Taking fewer bytes than offered makes
    // the library fail with CURLE_WRITE_ERROR, which End reports as isUnreadable.
    if (transfer.answer.body.size() + size * count > transfer.request.largestAnswer)
        return 0;  // ends the transfer
    transfer.answer.body.append(bytes, size * count);
    return size * count;
}

// Gets one line at a time: "Content-Type: text/html" is stored as "Content-Type" and "text/html".
// The blank line at the end has no colon and is passed over. Of two headers with the same name the
// later one stays.
size_t TakeHeader(char* bytes, size_t size, size_t count, void* target) {
    HttpResponse& answer = static_cast<Transfer*>(target)->answer;
    std::string_view line(bytes, size * count);
    while (line.ends_with('\r') || line.ends_with('\n')) line.remove_suffix(1);
    const size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {
        answer.statusLine = line;
        answer.headers.clear();  // of an interim answer
    } else if (colon != line.npos) {
        std::string_view value = line.substr(colon + 1);
        while (value.starts_with(' ')) value.remove_prefix(1);
        answer.headers[std::string(line.substr(0, colon))] = value;
    }
    return size * count;
}

int TakeProgress(void* target, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t) {
    // The total is 0 while the size is unknown, so progress stays where it is instead of dividing
    // by zero.
    if (total > 0)
        *static_cast<Transfer*>(target)->progress = static_cast<float>(received) / static_cast<float>(total);
    return 0;
}

// All transfers run on one thread of their own.
class Network {
public:
    Network() : m_multi(curl_multi_init()), m_thread([this] { Run(); }) {}
    ~Network() {
        // The flag comes before the wakeup, so that the loop sees it when it wakes. The multi
        // handle may go only after the thread that uses it has been joined.
        m_isEnding = true;
        curl_multi_wakeup(m_multi);
        m_thread.join();
        curl_multi_cleanup(m_multi);
    }
    void Add(std::unique_ptr<Transfer> transfer) {
        {
            const std::lock_guard lock(m_lock);
            m_new.push_back(std::move(transfer));
        }
        // Without it a new request could lie until the poll in Run times out, up to a second.
        curl_multi_wakeup(m_multi);
    }

private:
    void Run() {
        while (!m_isEnding) {
            // Comes before the transfers are driven, so that what was just queued starts in this
            // round.
            Begin();
            int running = 0, left = 0;
            curl_multi_perform(m_multi, &running);
            while (const CURLMsg* message = curl_multi_info_read(m_multi, &left))
                if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
            curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr);
        }
        while (!m_running.empty()) End(m_running.begin()->first, CURLE_ABORTED_BY_CALLBACK);
    }

    void Begin() {
        std::vector<std::unique_ptr<Transfer>> fresh;
        {
            const std::lock_guard lock(m_lock);
            // Swapping keeps the lock short: Send on the main thread doesn't wait while handles
            // are set up.
            fresh.swap(m_new);
        }
        for (auto& transfer : fresh) {
            CURL* handle = curl_easy_init();
            const HttpRequest& request = transfer->request;
            curl_easy_setopt(handle, CURLOPT_URL, request.url.c_str());
            // A URL with another scheme fails as a transfer and reaches the caller as an error in
            // the answer.
            curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
            if (IsOnThisMachine(request.url)) curl_easy_setopt(handle, CURLOPT_PROXY, "");
            // Keeps the library from using signals for timeouts, which doesn't go with several
            // threads.
            curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
            // From seconds to milliseconds: 60 becomes 60000.
            curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout * 1000));
            curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, transfer->error);
            curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &TakeBody);
            curl_easy_setopt(handle, CURLOPT_WRITEDATA, transfer.get());
            curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, &TakeHeader);
            curl_easy_setopt(handle, CURLOPT_HEADERDATA, transfer.get());
            curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, &TakeProgress);
            curl_easy_setopt(handle, CURLOPT_XFERINFODATA, transfer.get());
            // Progress is off by default; without this TakeProgress would never be called.
            curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
            if (request.body) {
                // The library doesn't copy the body, it reads the string inside the Transfer. As
                // the size is given apart, the body may hold zero bytes.
                curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.body->data());
                curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE,
                                 static_cast<curl_off_t>(request.body->size()));
            }
            transfer->headers =
                curl_slist_append(transfer->headers, "Expect:");  // no round trip before a large body
            for (const auto& [name, value] : request.headers) {
                // The library writes this header itself, and unpacks the answer then.
                if (name == "Accept-Encoding")
                    curl_easy_setopt(handle, CURLOPT_ACCEPT_ENCODING, value.c_str());
                else
                    transfer->headers = curl_slist_append(transfer->headers, (name + ": " + value).c_str());
            }
            curl_easy_setopt(handle, CURLOPT_HTTPHEADER, transfer->headers);
            curl_multi_add_handle(m_multi, handle);
            m_running.emplace(handle, std::move(transfer));
        }
    }

    void End(CURL* handle, CURLcode result) {
        const auto found = m_running.find(handle);
        Transfer& transfer = *found->second;
        // Says that the exchange worked, not that the server agreed: a 404 comes here too, with
        // its status and no error.
        if (result == CURLE_OK) {
            long status = 0;
            curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
            transfer.answer.status = static_cast<int>(status);
        } else {
            // The buffer tells more than the general text for the code, but isn't filled for every
            // failure.
            transfer.answer.error = *transfer.error ? transfer.error : curl_easy_strerror(result);
            transfer.answer.isUnreadable =
                result == CURLE_WRITE_ERROR || result == CURLE_BAD_CONTENT_ENCODING;
        }
        // Also runs for failed transfers and for cancelled ones, so it can't count on a body or on
        // somebody waiting.
        if (transfer.request.decode) transfer.request.decode(transfer.answer);
        // g_waiting belongs to the main thread, so the lookup happens there. The entry is taken
        // out before its function is called, which may therefore send or cancel requests itself.
        MainThread::Post([ticket = transfer.ticket, answer = std::move(transfer.answer)] {
            const auto waiting = g_waiting.extract(ticket);  // gone when it was cancelled
            if (!waiting.empty()) waiting.mapped().answer(answer);
        });
        // The order matters: the handle leaves the multi handle, then is cleaned up, and only then
        // goes the Transfer with the buffers and headers it points to.
        curl_multi_remove_handle(m_multi, handle);
        curl_easy_cleanup(handle);
        m_running.erase(found);
    }

    CURLM* m_multi;
    std::mutex m_lock;
    std::vector<std::unique_ptr<Transfer>> m_new;
    std::map<CURL*, std::unique_ptr<Transfer>> m_running;
    std::atomic<bool> m_isEnding = false;
    // Stands last because members are made in this order, and Run uses the others as soon as the
    // thread starts.
    std::thread m_thread;
};

}  // namespace

Http::Ticket Http::Send(HttpRequest request, std::function<void(const HttpResponse&)> answer) {
    // Must come before the network, whose constructor already uses the library. Both happen once,
    // at the first Send.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_ALL);
    static Network network;
    static Ticket last = 0;
    (void)started;

    auto transfer = std::make_unique<Transfer>();
    // Tickets start at 1, so a caller can use 0 for none.
    transfer->ticket = ++last;
    transfer->request = std::move(request);
    g_waiting[last].answer = std::move(answer);
    transfer->progress = g_waiting[last].progress;
    network.Add(std::move(transfer));
    return last;
}

float Http::Progress(Ticket ticket) {
    const auto waiting = g_waiting.find(ticket);
    // Also 0 once the answer has been delivered or the request cancelled, as the entry is gone
    // then.
    return waiting == g_waiting.end() ? 0 : waiting->second.progress->load();
}

// The transfer itself runs on to its end; its answer then finds no entry and is dropped. An
// unknown or finished ticket does nothing.
void Http::Cancel(Ticket ticket) { g_waiting.erase(ticket); }

}  // namespace torvex
