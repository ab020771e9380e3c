/*
 * Works through a table of login steps: a firewall kind picks the row, and the reply to one
 * command picks the next step in it, until the login is accepted or refused. RunFtpLogon has
 * textOf build the command twice, with the real passwords for sending and with masked ones for the
 * log. Nothing is kept between calls.
 */
#include "photo_browser/transfer/ftp_logon.h"

#include <fmt/format.h>

namespace {
// textOf uses these values as indexes into texts, so both must keep the same order.
enum Command : int8_t {
    User,
    Pass,
    Account,
    HisUser, // His... stands for the firewall's login
    HisPass,
    Site,
    UserAtHost,
    Open,
    HisUserAtHost,
    UserAtHostHisUser,
    UserAtHisUserAtHost,
    BothPass,
};
// {0} user, {1} password, {2} account, {3} and {4} the firewall's user and password, {5} host and port.
constexpr const char* texts[] = {"USER {0}",     "PASS {1}",         "ACCT {2}",         "USER {3}",
                                 "PASS {4}",     "SITE {5}",         "USER {0}@{5}",     "OPEN {5}",
                                 "USER {3}@{5}", "USER {0}@{5} {3}", "USER {0}@{3}@{5}", "PASS {1}@{4}"};

struct Step {
    Command command;
    int8_t afterDone, afterMore; // the next step after a reply 2xx or 3xx
};
// Negative, so they can't be mistaken for the index of a step.
constexpr int8_t in = -2, no = -3;
// The rows follow the order of FirewallKind. Without a firewall, a 3xx reply to USER leads to step
// 1, PASS; there 2xx ends the login and 3xx leads to step 2, ACCT, after which another 3xx is a
// refusal.
constexpr Step steps[FirewallKindCount][6] = {
    {{User, in, 1}, {Pass, in, 2}, {Account, in, no}},
    {{HisUser, 2, 1}, {HisPass, 2, no}, {Site, no, 3}, {User, in, 4}, {Pass, in, 5}, {Account, in, no}},
    {{HisUser, 2, 1}, {HisPass, 2, no}, {UserAtHost, in, 3}, {Pass, in, 4}, {Account, in, no}},
    {{Open, 1, 1}, {User, in, 2}, {Pass, in, 3}, {Account, in, no}},
    {{HisUser, 2, 1}, {HisPass, 2, no}, {User, in, 3}, {Pass, in, 4}, {Account, in, no}},
    {{UserAtHost, in, 1}, {Pass, in, 2}, {Account, in, no}},
    {{HisUserAtHost, 2, 1}, {HisPass, 2, no}, {User, in, 3}, {Pass, in, 4}, {Account, in, no}},
    {{UserAtHostHisUser, no, 1}, {Pass, in, 2}, {Account, in, no}},
    {{UserAtHisUserAtHost, in, 1}, {BothPass, in, 2}, {Account, in, no}},
};

std::string textOf(Command command, const FtpLogonRequest& request, const std::string& password,
                   const std::string& firewallPassword) {
    return fmt::format(fmt::runtime(texts[command]), request.user, password, request.account, request.proxy.user,
                       firewallPassword, fmt::format("{}:{}", request.host, request.port));
}
} // namespace

FtpLogonEnd RunFtpLogon(const FtpLogonRequest& request, const SendLogonCommand& send) {
    constexpr int done = 2, more = 3;
    const std::string hidden = "*****";
    bool reachedServer = false;
    for (int8_t next = 0; next != in;) {
        const Step& step = steps[request.firewall][next];
        // Stays set after a plain USER, so a refused PASS or ACCT that follows it counts as the
        // server's refusal too.
        reachedServer |= step.command == User;
        const int answer = send(textOf(step.command, request, request.password, request.proxy.password),
                                textOf(step.command, request, hidden, hidden));
        // Other digits, also the 0 of an invalid reply, end the login.
        next = answer == done ? step.afterDone : answer == more ? step.afterMore : no;
        if (next == no) return reachedServer ? FtpLogonEnd::RefusedByServer : FtpLogonEnd::RefusedByFirewall;
    }
    return FtpLogonEnd::LoggedOn;
}
