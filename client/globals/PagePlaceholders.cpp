/*
 * Goes through the known placeholders in a fixed order and puts the result of valueOf in place of
 * each one found; an address without placeholders comes back unchanged.
 */
#include "PagePlaceholders.h"

QString fillPlaceholders(QString address, const std::function<QString(const QString &placeholder)> &valueOf)
{
    for (const QString &placeholder :
         {kTokenPlaceholder, kOrganizationPlaceholder, kOrgIdPlaceholder, kPhonePlaceholder, kDeviceIdPlaceholder}) {
        const int place = address.indexOf(placeholder);
        if (place >= 0)
            address.replace(place, placeholder.size(), valueOf(placeholder));
    }
    return address;
}
