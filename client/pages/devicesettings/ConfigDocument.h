#pragma once

#include <QJsonArray>
#include <QJsonObject>

#include <optional>

// The initial values are those of a camera that has no such section yet.
struct KitchenSection
{
    bool on = true;
    bool maskOn = true;
    bool capOn = true;
    bool clothesOn = true;
    QString clothesColor = "white";
    int sensitivity = 0;
    QJsonArray zones;
};

struct EbikeSection
{
    QString modes; // "electromobile,bike"
    QJsonArray zones;
    int sensitivity = 0;
};

// The configuration that the cloud keeps for a camera of the second family. An empty member counts as a missing one.
class ConfigDocument
{
public:
    // Waits for the response in a nested event loop.
    static ConfigDocument fetch(const QString &deviceId);

    explicit ConfigDocument(const QJsonObject &reply, bool isFetched = true);

    // False after a failed request: what is missing here may still be stored.
    bool isFetched() const { return m_isFetched; }

    QJsonObject data() const { return m_data; }
    QJsonObject channels() const;
    QJsonObject channel() const; // the first one, which holds the sections below

    KitchenSection kitchen() const;
    QJsonArray osdTexts() const;
    std::optional<QJsonObject> alertArea() const; // nothing when the channel has no alarms at all
    std::optional<EbikeSection> ebikes() const;

private:
    QJsonObject aiSection(const QString &name) const;

    QJsonObject m_data;
    bool m_isFetched;
};
