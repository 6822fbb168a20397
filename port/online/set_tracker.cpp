#include "port/online/set_tracker.h"

#include <algorithm>

#include "port/online/net_game.h"

namespace port {
namespace {

constexpr int kFramesToArm = 60;
constexpr int kFighting = 0, kNoWinner = 3;

}  // namespace

void SetTracker::Begin(NetGame& game, bool isHost) {
    constexpr std::array kLengths = {0, 3, 5, 10};
    *this = {};
    host = isHost;
    counted = game.CountsSets();
    const auto format = static_cast<size_t>(counted ? game.Feature("online_first_to") : 0);
    length = format < kLengths.size() ? kLengths[format] : 0;
}

bool SetTracker::Take(int result, bool versus) {
    if (!counted || Won()) return false;
    if (versus && result == kFighting) {
        fightingFrames = std::min(fightingFrames + 1, kFramesToArm);
        return false;
    }
    const bool counts = versus && fightingFrames == kFramesToArm;
    fightingFrames = 0;
    if (!counts || result < kFighting || result >= kNoWinner) return false;
    const int player = result - 1;
    if (++score[player] == length) winner = player;
    return true;
}

SetReport SetTracker::Report() const {
    return {length, score, host && length != 0 && Won() && SameAs(peerReport)};
}

bool SetTracker::TakeReport(const SetReport& report) {
    const auto [lower, higher] = std::minmax(report.score[0], report.score[1]);
    if (report.length != length || higher != length || lower == length) return false;
    hostAgrees = !host && (report.agrees || (hostAgrees && report.score == peerReport.score));
    peerReport = report;
    return true;
}

bool SetTracker::Agrees() const {
    return length != 0 && Won() && SameAs(peerReport) && (host || hostAgrees);
}

bool SetTracker::Disputed() const {
    return length != 0 && peerReport.length == length && !SameAs(peerReport);
}

bool SetTracker::SameAs(const SetReport& report) const {
    return report.length == length && report.score == score;
}

std::string SetTracker::Format() const {
    return length == 0 ? "Casual" : "FT" + std::to_string(length);
}

std::string SetTracker::Result() const {
    return "Player " + std::to_string(winner + 1) + " wins the " + Format() + " set (" +
           std::to_string(score[0]) + "-" + std::to_string(score[1]) + ").";
}

}  // namespace port
