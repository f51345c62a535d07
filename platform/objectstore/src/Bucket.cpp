/*
 * Works with a bucket through requests whose URLs carry their own signature. signedAddress()
 * builds all of these URLs: address() calls it with the present time for requests sent from here,
 * and downloadAddress() with the caller's time and duration for use elsewhere. list() fetches page
 * after page, each beginning behind the last key of the one before, and pageIn() reads the XML.
 * The methods change no member, and each call makes its own Request.
 */
#include <PlatformObjectStore/Bucket.h>

#include "Request.h"

#include <QCryptographicHash>
#include <QFile>
#include <QMessageAuthenticationCode>
#include <QRegularExpression>
#include <QUrl>
#include <QXmlStreamReader>

namespace {

// The service's clock may differ from this machine's by so many seconds.
constexpr int tolerance = 15 * 60;

// In lower-case hexadecimal, as the signature's text requires.
QByteArray sha256(const QByteArray &text)
{
    return QCryptographicHash::hash(text, QCryptographicHash::Sha256).toHex();
}

// Only such a bucket can have a host name of its own.
bool isHostLabel(const QString &name)
{
    // One to 63 characters, with hyphens only inside. A name with a dot or a capital letter
    // doesn't match and goes into the path instead.
    static const QRegularExpression label(QRegularExpression::anchoredPattern("[a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?"));
    return label.match(name).hasMatch();
}

bool isIpAddress(const QString &host)
{
    // Digits and dots alone, or a colon as in IPv6. No bucket name can be put before such a host.
    static const QRegularExpression address("^[0-9.]+$|:");
    return host.contains(address);
}

// The default port is omitted, as in an HTTP Host header.
QString hostOf(QUrl endpoint)
{
    // The host is part of what is signed, so it has to equal the header that the client sends.
    // Without a port in the URL, port() is -1 and nothing changes.
    if (endpoint.port() == (endpoint.scheme() == "https" ? 443 : 80))
        endpoint.setPort(-1);
    return endpoint.authority(QUrl::FullyEncoded);
}

struct Page
{
    QStringList keys;
    // An answer that doesn't mention truncation counts as the last page.
    bool isLast = true;
};

std::optional<Page> pageIn(const QByteArray &answer)
{
    Page page;
    QXmlStreamReader xml(answer);
    // An error document is XML too, but has another root.
    if (!xml.readNextStartElement() || xml.name() != QLatin1String("ListBucketResult"))
        return std::nullopt;
    // Each branch has to consume its element to the end. Otherwise the next call would descend
    // into it, and the loop would stop at the wrong closing tag.
    while (xml.readNextStartElement()) {
        if (xml.name() == QLatin1String("IsTruncated")) {
            page.isLast = xml.readElementText() != "true";
        } else if (xml.name() == QLatin1String("Contents")) {
            while (xml.readNextStartElement()) {
                if (xml.name() == QLatin1String("Key"))
                    page.keys.append(xml.readElementText());
                else
                    xml.skipCurrentElement();
            }
        } else {
            xml.skipCurrentElement();
        }
    }
    // An answer that breaks off gives nothing, rather than the keys read so far.
    return xml.hasError() ? std::nullopt : std::optional(page);
}

} // namespace

bool Bucket::exists() const
{
    return Request(address("HEAD")).head();
}

bool Bucket::upload(const QString &key, const QString &path) const
{
    QFile file(path);
    // Without a readable file, no request is made.
    return file.open(QIODevice::ReadOnly) && Request(address("PUT", key)).put(file);
}

// A service gives 1000 keys at a time, however many are asked for.
std::optional<QStringList> Bucket::list(const QString &prefix, int most) const
{
    QStringList keys;
    // For 2500 keys this asks for 2500, 1500 and 500, and gets 1000, 1000 and 500. When `most` is
    // 0 or less, the result is empty without a request.
    for (bool isComplete = false; !isComplete && keys.size() < most;) {
        const QString marker = keys.isEmpty() ? QString() : keys.last();
        Request request(address(
            "GET", {}, {{"marker", marker}, {"max-keys", QString::number(most - keys.size())}, {"prefix", prefix}}));
        const std::optional<Page> page = request.get() ? pageIn(request.answer()) : std::nullopt;
        if (!page)
            return std::nullopt;
        isComplete = page->isLast;
        if (!isComplete && (page->keys.isEmpty() || page->keys.last() == marker)) // the listing would never end
            return std::nullopt;
        keys += page->keys;
    }
    // Holds the limit even if a service sends more than it was asked for.
    return keys.mid(0, most);
}

QString Bucket::downloadAddress(const QString &key, int seconds, const QDateTime &start) const
{
    return signedAddress("GET", key, {}, seconds, start);
}

QString Bucket::address(const QByteArray &method, const QString &key, const QMap<QString, QString> &params) const
{
    // The URL is used at once, but its lifetime must cover a service whose clock is ahead, or it
    // would seem to have expired.
    return signedAddress(method, key, params, tolerance, QDateTime::currentDateTimeUtc());
}

// Signature V4 in the query, which works for both requests and players. It doesn't cover the content.
QString Bucket::signedAddress(const QByteArray &method, const QString &key, QMap<QString, QString> params, int seconds,
                              const QDateTime &start) const
{
    const QUrl endpoint(m_account.endpoint);
    if (endpoint.host().isEmpty() || m_name.isEmpty())
        return {};
    const QString basePath = endpoint.path().remove(QRegularExpression("/+$"));
    // The key a.zip in the bucket logs has the path /a.zip on a host of its own, and otherwise
    // /logs/a.zip behind the endpoint's path.
    const bool hasOwnHost = isHostLabel(m_name) && !isIpAddress(endpoint.host()) && basePath.isEmpty();
    const QString host = (hasOwnHost ? m_name + '.' : QString()) + hostOf(endpoint);
    // Slashes in the key stay as they are. The signature covers this encoded form, so the URL has
    // to use the very same bytes.
    const QByteArray path = QUrl::toPercentEncoding((hasOwnHost ? "/" : basePath + '/' + m_name + '/') + key, "/");

    const QByteArray time = start.toUTC().toString("yyyyMMdd'T'hhmmss'Z'").toLatin1(), day = time.left(8);
    const QByteArray region = m_account.region.toUtf8(), scope = day + '/' + region + "/s3/aws4_request";
    params["X-Amz-Algorithm"] = "AWS4-HMAC-SHA256";
    params["X-Amz-Credential"] = m_account.accessKeyId + '/' + scope;
    params["X-Amz-Date"] = time;
    params["X-Amz-Expires"] = QString::number(seconds);
    params["X-Amz-SignedHeaders"] = "host";
    QByteArrayList pairs;
    // The signature demands parameters sorted by name, which the map's order provides. Slashes in
    // values are encoded here, unlike in the path.
    for (auto param = params.begin(); param != params.end(); ++param)
        pairs.append(param.key().toLatin1() + '=' + QUrl::toPercentEncoding(param.value()));
    const QByteArray query = pairs.join('&');

    // The line breaks count: the list of headers ends with one of its own, which makes the empty
    // line before the names of the signed headers.
    const QByteArray request =
        method + '\n' + path + '\n' + query + "\nhost:" + host.toUtf8() + "\n\nhost\nUNSIGNED-PAYLOAD";
    const QByteArray text = "AWS4-HMAC-SHA256\n" + time + '\n' + scope + '\n' + sha256(request);
    QByteArray signature = "AWS4" + m_account.secretKey.toUtf8();
    // Each result is the key for the next round, so the order matters. The first four rounds
    // derive a key for this day, region and service, and the last one signs the text.
    for (const QByteArray &part : {day, region, QByteArray("s3"), QByteArray("aws4_request"), text})
        signature = QMessageAuthenticationCode::hash(part, signature, QCryptographicHash::Sha256);
    // The signature comes last because it can't be part of the query that it signs.
    return endpoint.scheme() + "://" + host + path + '?' + query + "&X-Amz-Signature=" + signature.toHex();
}
