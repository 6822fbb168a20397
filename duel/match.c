// A fight from the first round to the last, and what comes between them.
#include "calls.h"
#include "display.h"
#include "fighter.h"
#include "figures.h"
#include "moves.h"
#include "opponent.h"
#include "ring.h"
#include "scenes.h"
#include "screen.h"
#include "sound.h"
#include "sparks.h"
#include "view.h"
#include "writing.h"

enum { ANSWER_THROWS = 0x0600C974, WINNER_TIME = 200, LAST_FIGHT = 4 };

static i32 view_middle, view_distance;

void RunTasks(void) {
    for (struct Task* task = tasks; task < tasks + sizeof tasks / sizeof *tasks; ++task) {
        if (!task->runs || !task->routine) continue;
        Registers r = {0};
        r[12] = AddressOf(&fighters[0]);
        r[13] = AddressOf(&fighters[1]);
        CallTask(r, task->routine);
    }
}

static void OpponentsTask(void) { PlayOpponents(game.progress * 2); }

static void SwitchOn(int task, u32 routine) {
    tasks[task].runs = 1;
    tasks[task].routine = routine;
}

// Before each round.
void ResetFight(u32* r) {
    (void)r;
    for (u32 i = 0; i < sizeof tasks / sizeof *tasks; ++i) tasks[i].runs = 0;
    tasks[0].fighter = AddressOf(&fighters[0]);
    tasks[1].fighter = AddressOf(&fighters[1]);
    SwitchOn(2, (u32)OpponentsTask);
    SwitchOn(5, ANSWER_THROWS);
    ClearSparks();
}

void PlaceFighters(u32* r) {
    (void)r;
    for (u32 player = 0; player < 2; ++player) {
        union Fighter* const fighter = &fighters[player];
        fighter->flags = player ? LOOKS_BACK : 0;
        fighter->request = fighter->throwRequest = fighter->queuedRequest = 0;
        fighter->inputFlags = 8;
        fighter->character = characters[player];
        fighter->place = (struct Point){player ? ONE * 9 / 10 : -ONE * 9 / 10, 0, 0};
        fighter->speed = (struct Point){0, 0, 0};
        fighter->presses = 0;
        fighter->flash = 0;
        fighter->plan = fighter->planTime = 0;
        fighter->idleTime = (u16)(player * 20);
        PutOnArmour((int)player);
        BeginMove(fighter, STAND);
    }
    game.pause = 0;
}

void StageFighters(void) {
    Registers r = {0};
    CallResetFight(r);
    CallPlaceFighters(r);
    SwitchOn(0, 0x0600FE80);
    SwitchOn(1, 0);
}

// Slot 1 and 2 tell who is in play.
void FightersTask(u32* r) {
    const u32 first = tasks[0].runs, second = tasks[1].runs;
    r[10] = AddressOf(&tasks[0]);
    r[11] = AddressOf(&tasks[1]);
    r[12] = tasks[0].fighter;
    r[13] = tasks[1].fighter;
    r[7] = first;
    r[8] = second;
    if (first == 1) CallMoveFighter(r);
    r[12] = AddressOf(&fighters[1]);
    r[13] = AddressOf(&fighters[0]);
    r[7] = first;
    if (second == 1) {
        r[8] = 1;
        CallMoveFighter(r);
    }
    r[7] = first;
    r[8] = second;
    if (first == 1 && second == 1) {
        r[12] = AddressOf(&fighters[0]);
        r[13] = AddressOf(&fighters[1]);
        CallHitOther(r);
        r[12] = AddressOf(&fighters[1]);
        r[13] = AddressOf(&fighters[0]);
        CallHitOther(r);
    }
    if (game.control & FIGHT_HELD) return;
    fighters[0].buttons = fighters[1].buttons = 0;
    if (game.pause) --game.pause;
}

static void Follow(i32* now, i32 wanted) { *now += (wanted - *now) / 8; }

// Between both, and far enough away to see them. Before a round the camera comes round from the
// side.
static void AimAtFighters(void) {
    enum { PITCH = -1000, TURN = 60 };
    const i32 a = fighters[0].place.x, b = fighters[1].place.x, gap = a < b ? b - a : a - b;
    const i32 distance = ONE * 29 / 10 + gap * 3 / 4;
    Follow(&view_middle, (a + b) / 2);
    Follow(&view_distance, distance);
    int yaw = 0;
    if (round_state == COUNTDOWN && game.round == 1) yaw = game.timer * TURN;
    if (round_state == SHOW_WINNER) yaw = (game.timer - WINNER_TIME) * 12;
    const struct Point at = {view_middle, ONE * 3 / 4, 0};
    AimCamera(&at, PITCH, yaw, view_distance);
}

void ShowFighters(u32* r) {
    (void)r;
    DrawFighters();
}

void DrawSeenFight(void) {
    BuildView();
    DrawRing();
    Registers r = {0};
    CallShowFighters(r);
    DrawSparks();
}

static void StartMatch(void) {
    ClearDisplay();
    PrepareRing(game.fight);
    game.round = game.roundsWon[0] = game.roundsWon[1] = 0;
    game.roundWinner = game.fightWinner = 0;
    game.flags = 0;
    game.control = 0;
    game.joinState = 0;
    view_middle = 0;
    view_distance = 5 * ONE;
    round_state = SET_UP;
}

static void ShowWinner(void) {
    const int winner = game.fightWinner == 2;
    game.timer = WINNER_TIME;
    round_state = SHOW_WINNER;
    CallOut(game.fightWinner == 3 ? "DRAW" : "WINNER", ORANGE_INK);
    if (game.fightWinner != 3) BeginMove(&fighters[winner], CHEER);
}

static void EndMatch(void) {
    WriteSave();
    StopMusic();
    GoTo(TITLE);
}

static void GoOnBetweenRounds(void) {
    Registers r = {0};
    CallJoinIn(r);
    if (round_state == ROUND_DONE) {
        CallOut(0, 0);
        if (game.flags & DECIDED) {
            ShowWinner();
        } else {
            round_state = SET_UP;
        }
    } else if (round_state == SHOW_WINNER && --game.timer <= 0) {
        EndMatch();
    } else if (round_state == JOINED_IN) {
        game.humans = 3;
        game.mode = VERSUS;
        GoTo(MATCH);
    }
}

static void StepMatch(void) {
    Registers r = {0};
    CallFightStep(r);
    if (round_state > ROUND_OVER_WAIT) GoOnBetweenRounds();
    if (main_state != MATCH) return;
    RunTasks();
    MoveSparks();
    MoveGauges();
    AimAtFighters();
    DrawSeenFight();
}

const struct Scene kMatch = {StartMatch, StepMatch};
