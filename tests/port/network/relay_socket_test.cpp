// Two sockets with a real relay between them.
#include "port/network/relay_socket.h"

#include <algorithm>
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

#include "common/text.h"
#include "tests/support/running_program.h"
#include "tests/support/temporary_folder.h"

namespace {

using namespace port;
using std::chrono::steady_clock;

constexpr uint32_t kLocalhost = 0x7F000001;

uint64_t Now() {
    const auto now = steady_clock::now().time_since_epoch();
    return static_cast<uint64_t>(
        std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

// Of this process, and below those that systems give to whoever asks for any.
uint16_t OwnPort() { return static_cast<uint16_t>(10'000 + getpid() % 20'000); }

class RelaySocketTest : public testing::Test {
  protected:
    void SetUp() override {
        if (!relay.Runs()) GTEST_SKIP() << "no turnserver";
        UdpSocket socket("an early player's");
        ASSERT_TRUE(socket.Open(UdpSocket::Kind::Ipv4, 0));
        std::array<uint8_t, 2048> buffer;
        ASSERT_TRUE(Within(60'000, [&] {
            socket.Send(server, StunWriter(StunType::Binding).message);
            return socket.Receive(buffer, from) > 0;
        })) << "the relay never began to answer";
    }

    template <typename Done>
    static bool Within(int ms, Done done) {
        for (const uint64_t end = Now() + ms; Now() < end;) {
            if (done()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }
    bool Start(RelaySocket& socket, std::vector<NetAddress> servers,
               const char* password = "pass") {
        std::string error;
        EXPECT_TRUE(socket.direct.Open(0, error)) << error;
        socket.Tick(Now());
        socket.StartRelay(std::move(servers), "user", password);
        Within(10'000, [&] {
            Take(socket);
            return socket.RelayState() != TurnClient::State::Allocating;
        });
        return socket.RelayReady();
    }
    // The next datagram, with its sender in `from`.
    std::string Take(RelaySocket& socket) {
        std::array<uint8_t, 2048> buffer;
        socket.Tick(Now());
        const int length = socket.Receive(buffer, from);
        return {buffer.begin(), buffer.begin() + std::max(length, 0)};
    }
    // Sends until it comes: the first datagrams may be faster than their permission.
    bool Reaches(RelaySocket& sender, const NetAddress& to, RelaySocket& receiver,
                 int ms = 30'000) {
        const std::string text = std::to_string(++sent);  // Earlier ones may still be under way.
        return Within(ms, [&] {
            sender.Send(to, ostrel::BytesOf(text));
            Take(sender);
            return Take(receiver) == text;
        });
    }
    static NetAddress DirectAddress(const RelaySocket& socket) {
        return NetAddress::OfIpv4(kLocalhost, static_cast<uint16_t>(socket.direct.LocalPort()));
    }

    const support::TemporaryFolder folder;
    const NetAddress server = NetAddress::OfIpv4(kLocalhost, OwnPort());
    const support::RunningProgram relay{
        {"turnserver", "-n", "-L127.0.0.1", "-E127.0.0.1",
         "--listening-port=" + std::to_string(server.port), "-a", "-uuser:pass", "-rtest",
         "--allow-loopback-peers", "--no-cli", "--no-tls", "--no-dtls", "--no-tcp",
         "--log-file=stdout", "--pidfile=" + std::string(folder / "pid")}};
    NetAddress from;
    int sent = 0;
};

TEST_F(RelaySocketTest, ASilentServerIsPassedOver) {
    testing::internal::CaptureStderr();
    RelaySocket socket;
    UdpSocket silent("a silent server's");
    ASSERT_TRUE(silent.Open(UdpSocket::Kind::Ipv4, 0));
    const auto silentPort = static_cast<uint16_t>(silent.LocalPort());
    const uint64_t start = Now();
    EXPECT_TRUE(Start(socket, {NetAddress::OfIpv4(kLocalhost, silentPort), server}));
    EXPECT_GT(Now() - start, 1200u);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "online: the relay server 1 of 2: no answer; trying the next\n");

    RelaySocket refused;
    EXPECT_FALSE(Start(refused, {server}, "wrong"));
    EXPECT_EQ(refused.WhyNoRelay(), "the relay server refused the credentials");
}

TEST_F(RelaySocketTest, APeerIsAnsweredOnItsRoad) {
    RelaySocket ann, bob;
    std::string error;
    ASSERT_TRUE(Start(ann, {server}));
    ASSERT_TRUE(bob.direct.Open(0, error));
    const NetAddress bobsAddress = DirectAddress(bob);
    ann.Permit(bobsAddress);

    ASSERT_TRUE(Reaches(bob, *ann.RelayAddress(), ann));
    EXPECT_EQ(from, bobsAddress);
    EXPECT_TRUE(ann.HeardThrough(from));
    EXPECT_TRUE(ann.Through(from));
    ann.KeepRoad(from);
    ASSERT_TRUE(Reaches(ann, bobsAddress, bob));
    EXPECT_EQ(from, ann.RelayAddress());

    ASSERT_TRUE(Reaches(bob, DirectAddress(ann), ann));
    EXPECT_TRUE(ann.HeardDirectly(bobsAddress));
    EXPECT_TRUE(ann.Through(bobsAddress)) << "the road was kept";
    ann.KeepRoad(bobsAddress);
    EXPECT_FALSE(ann.Through(bobsAddress));
}

TEST_F(RelaySocketTest, NothingOfAGameThatIsOnlyRelayedGoesDirectly) {
    RelaySocket ann(true), bob(true), carl;
    std::string error;
    ASSERT_TRUE(carl.direct.Open(0, error));
    ASSERT_TRUE(ann.direct.Open(0, error));
    EXPECT_FALSE(Reaches(ann, DirectAddress(carl), carl, 100)) << "without a relay yet";

    ASSERT_TRUE(Start(ann, {server}));
    ASSERT_TRUE(Start(bob, {server}));
    EXPECT_FALSE(Reaches(carl, DirectAddress(ann), ann, 100));
    ann.Permit(*bob.RelayAddress());
    bob.Permit(*ann.RelayAddress());
    ASSERT_TRUE(Reaches(ann, *bob.RelayAddress(), bob));
    EXPECT_EQ(from, ann.RelayAddress());
}

}  // namespace
