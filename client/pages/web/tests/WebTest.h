#pragma once

#include "core/tests/SessionTest.h"

#include "pages/web/PagePolicy.h"
#include "pages/web/tests/PageWait.h"

#include <PlatformWebView/Policy.h>
#include <PlatformWebView/View.h>
#include <Quenby/Quenby.h>

#include <QTcpServer>
#include <QTcpSocket>

#include <csignal>
#include <optional>

// A web site with an origin of its own. It never responds to a path that it does not have.
class Site : public QTcpServer
{
public:
    Site()
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [=] {
                const QString path = QString(socket->readAll()).section(' ', 1, 1).section('?', 0, 0);
                if (!m_pages.contains(path))
                    return;
                socket->write("HTTP/1.0 " + status + "\r\nContent-Type: text/html; charset=utf-8\r\n" + headers +
                              "\r\n" + m_pages[path].toUtf8());
                if (!staysOpen)
                    socket->disconnectFromHost();
            });
        });
    }

    // Of the next responses.
    QByteArray status = "200 OK";
    QByteArray headers;
    bool staysOpen = false; // the rest never comes

    QString origin() const { return QString("http://127.0.0.1:%1").arg(serverPort()); }

    // Returns the new page's URL.
    QString add(const QString &script = {})
    {
        const QString path = QString("/%1").arg(m_pages.size());
        m_pages[path] = "<body><script>" + script + "</script>";
        return origin() + path;
    }

private:
    QMap<QString, QString> m_pages;
};

// Records every signal of an object as "signalName(first|second)".
class SignalLog
{
public:
    explicit SignalLog(const QObject *sender)
    {
        qRegisterMetaType<std::string>("std::string");
        qRegisterMetaType<QJsonObject>("QJsonObject&");
        const QMetaObject *type = sender->metaObject();
        for (int i = type->methodOffset(); i < type->methodCount(); ++i) {
            if (type->method(i).methodType() == QMetaMethod::Signal)
                m_spies.emplace(type->method(i).name(), std::make_unique<QSignalSpy>(sender, type->method(i)));
        }
    }

    // What was emitted since the last call, by name and separated by spaces.
    QString take()
    {
        QStringList emitted;
        for (const auto &[name, spy] : m_spies) {
            while (!spy->isEmpty()) {
                QStringList arguments;
                for (const QVariant &argument : spy->takeFirst())
                    arguments << describe(argument);
                emitted << name + '(' + arguments.join('|') + ')';
            }
        }
        return emitted.join(' ');
    }

private:
    static QString describe(const QVariant &value)
    {
        if (value.userType() == QMetaType::QJsonObject)
            return JsonObjectToString(value.toJsonObject(), QJsonDocument::Compact);
        if (value.userType() == QMetaType::type("std::string"))
            return QString::fromStdString(*static_cast<const std::string *>(value.constData()));
        return value.userType() == QMetaType::VoidStar ? "view" : value.toString();
    }

    std::map<QString, std::unique_ptr<QSignalSpy>> m_spies;
};

// A signed-in session, and pages in the real engine.
class WebTest : public SessionTest
{
protected:
    WebTest()
    {
        JsBridgeInst();
        applyPagePolicy();
        webview::policy().trustedOrigins << site.origin();
    }

    void SetUp() override
    {
#ifdef __SANITIZE_THREAD__
        GTEST_SKIP() << "the browser engine does not run under ThreadSanitizer";
#endif
    }

    template <class Condition>
    static bool waitFor(Condition condition)
    {
        return waitForPage(condition);
    }

    static webview::View *viewIn(const QWidget &host)
    {
        return host.findChildren<webview::View *>().last();
    }

    // The script's value, once the signals that it has caused are emitted.
    static QString evaluate(const QWidget &host, const QString &script)
    {
        const auto result = std::make_shared<std::optional<QString>>();
        viewIn(host)->runScript(script, [result](const QVariant &value) { *result = value.toString(); });
        EXPECT_TRUE(waitFor([&] { return result->has_value(); }));
        QCoreApplication::sendPostedEvents();
        QCoreApplication::sendPostedEvents();
        return result->value_or("");
    }

    static bool becomesTrue(const QWidget &host, const QString &condition)
    {
        return waitFor([&] { return evaluate(host, condition) == "true"; });
    }

    static bool loads(const QWidget &host, const QString &url)
    {
        return becomesTrue(host, "document.readyState === 'complete' && location.href === '" + url + "'");
    }

    // For the pages of the testbed.
    static bool shows(const QWidget &host, const QString &page)
    {
        return becomesTrue(host,
                           "document.body?.dataset.state === 'ready' && document.body.dataset.page === '" + page + "'");
    }

    static void killRenderer(const QWidget &host)
    {
        const QObjectList children = viewIn(host)->findChildren<QObject *>();
        const auto enginePage = std::find_if(children.begin(), children.end(),
                                             [](QObject *child) { return child->inherits("QWebEnginePage"); });
        const int renderer = (*enginePage)->property("renderProcessPid").toInt();
        ASSERT_GT(renderer, 1);
        kill(renderer, SIGKILL);
    }

    QString serviceUrl(const QString &path) const
    {
        return QString::fromStdString(service.url()) + path;
    }
    static QString token()
    {
        return JxHttpData::Instance()->m_orgToken;
    }

    Site site; // a trusted one
};
