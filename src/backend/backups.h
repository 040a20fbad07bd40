// Copies of the database, and the way back to one when the file is damaged: that costs an hour, not a career.
#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "core/date.h"

namespace torvex::backend {

class Store;

class Backups {
public:
    // Checks the database. A damaged one is put aside, and the newest good copy takes its place; the log says so. From
    // then on only the user himself can read any of them.
    explicit Backups(const std::string& folder);
    ~Backups();
    Backups(const Backups&) = delete;
    Backups& operator=(const Backups&) = delete;

    // Of the copy that has just taken the place of a damaged database.
    const std::optional<DateTime>& RestoredFrom() const { return m_restoredFrom; }

    // Copies the database every hour in which it has changed, on a thread of its own. The very first copy comes a few
    // minutes after the first start, if need be at the next one: a career of short games has one, too.
    void Start();
    // False, with a line in the log, when it didn't work. Old copies go: 24 hourly ones stay, and 14 daily ones.
    bool Copy();
    // Opens the sound ones, newest first, until one serves. They stay as they are.
    bool FindCopy(const std::function<bool(Store& copy, DateTime copied)>& serves);
    // For what must not come back with a copy: those in which the query finds a row are changed. One that can't be
    // changed goes, and so do damaged files.
    void ChangeCopies(const std::string& concerns, const std::function<void(Store& copy)>& change);
    // Leaves word for the next start that a query has found the file damaged.
    void ReportDamage() const;

private:
    void Restore();
    std::vector<std::string> Copies() const;  // newest first

    std::string m_database, m_folder;
    std::optional<DateTime> m_restoredFrom;
    std::thread m_thread;
    std::mutex m_copying;
    std::mutex m_lock;
    std::condition_variable m_changed;
    bool m_isStopping = false;
};

}  // namespace torvex::backend
