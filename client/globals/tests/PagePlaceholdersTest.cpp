/*
 * Checks which placeholders fillPlaceholders replaces, and which values it asks for and in what
 * order.
 */
#include <globals/PagePlaceholders.h>

#include <QStringList>

#include <gtest/gtest.h>

TEST(PagePlaceholders, AreFilledOnceAndOnlyWhereTheyStand)
{
    const struct
    {
        QString address;
        QString filled;
        QStringList asked;
    } cases[] = {
        {"https://apps/page?a=1", "https://apps/page?a=1", {}},
        {"?p=${phone}&t=${token}", "?p=<${phone}>&t=<${token}>", {"${token}", "${phone}"}},
        {"${orgID}/${orgID}", "<${orgID}>/${orgID}", {"${orgID}"}},
        {"${Token}${orgid}", "${Token}${orgid}", {}},
        {"${organization}${deviceID}", "<${organization}><${deviceID}>", {"${organization}", "${deviceID}"}},
    };
    for (const auto &[address, filled, asked] : cases) {
        QStringList questions;
        // The answer contains the placeholder again, so a second pass over the filled text would
        // show up as a further question or nested brackets.
        const auto valueOf = [&](const QString &placeholder) {
            questions << placeholder;
            return "<" + placeholder + ">";
        };
        EXPECT_EQ(fillPlaceholders(address, valueOf), filled);
        // The order isn't that of the address: ${token} is asked for before ${phone}, which stands
        // first.
        EXPECT_EQ(questions, asked) << address.toStdString();
    }
}
