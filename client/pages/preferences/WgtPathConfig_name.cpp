// The custom software name, which the service audits before the title bar may show it.

#include "pages/preferences/WgtPathConfig.h"

#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "restmgr/JxNetManager.h"
#include "widgets/controls/CharacterFilter.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <QRegularExpressionValidator>

namespace {

// Time between a successful submission and the single look at its verdict.
constexpr int auditDelayMs = 1000;

// The service's result codes. Those not listed get the general refusal in verdictText().
enum Verdict { Pending = 0, Approved = 200, Politics = 340, Crime = 350, Obscenity = 360, Fraud = 370, Advert = 380 };

// After a failed request it is pending, without a name.
struct Audit
{
    // Tells a failed request from an answer with an empty name.
    bool isKnown = false;
    int verdict = Pending;
    QString nameInForce;
};

Audit fetchAudit()
{
    Audit audit;
    QString lastSubmitted;
    audit.isKnown = JxNetManager::Instance()->fetchContentInfo(audit.verdict, audit.nameInForce, lastSubmitted) == 0;
    return audit;
}

} // namespace

void WgtPathConfig::setUpNameField()
{
    m_name->setPlaceholderText(tr("请填写定制化软件名称"));
    m_name->setContextMenuPolicy(Qt::NoContextMenu);
    // One to twenty letters, digits or Chinese characters. Empty text still counts as unfinished
    // input, so on_modifyNameBtn_clicked() has to check for it.
    m_name->setValidator(
        new QRegularExpressionValidator(QRegularExpression(R"([a-zA-Z0-9\x{4E00}-\x{9FA5}]{1,20})"), m_name));
    forbidCharacters(m_name, QString::fromUtf16(namePunctuation));
    connect(m_name, &QLineEdit::returnPressed, this, &WgtPathConfig::on_modifyNameBtn_clicked);

    m_auditTimer.setSingleShot(true);
    connect(&m_auditTimer, &QTimer::timeout, this, &WgtPathConfig::checkAudit);
    // A check still waiting must not run after the user has logged out.
    connect(QvCore::Instance(), &QvCore::signalLogout, &m_auditTimer, &QTimer::stop);
}

void WgtPathConfig::showApprovedName()
{
    const RequestGuard guard(this, m_nameRequests);
    const Audit audit = fetchAudit();
    // A failed request carries no name, and adopting it would blank the one on display.
    if (guard.isWanted() && audit.isKnown)
        adoptName(audit.nameInForce);
}

void WgtPathConfig::adoptName(const QString &nameInForce)
{
    // The name is announced in any case, but the field keeps what the user has typed: typing marks
    // it as modified, and setText() clears that mark.
    emit QvCore::Instance()->signalchangeAppName(nameInForce);
    if (!m_name->isModified())
        m_name->setText(nameInForce);
}

// The dialog may be closed, and opened again, while the service stores and audits the name.
void WgtPathConfig::on_modifyNameBtn_clicked()
{
    if (m_isNameSent) // a second press would send it again
        return;
    RecordEventAspect::Before(g_usageEvents.pc_set_name);
    const QString name = m_name->text();
    if (name.isEmpty())
        return ShowToast(ToastWarning,
                         tr("name only supports Chinese characters, letters and numbers, please re-enter"), this);

    // A check still waiting belongs to the name submitted before, so its verdict would be taken
    // for this one's.
    m_auditTimer.stop();
    const QPointer<WgtPathConfig> self(this);
    const RequestGuard guard(this, m_nameChanges);
    int result = 0;
    m_isNameSent = true;
    // The task writes to `result` by reference, and the code below relies on it being finished
    // when this returns.
    RunTaskInside(tr("Modification in progress, please wait"), this, [&] {
        QString message;
        result = JxNetManager::Instance()->commitContent(name, &message);
    });
    // Comes before the guard, as a dialog that was merely closed must accept a new name later. The
    // guard alone would not do: it can also decline while the dialog still exists, and `self` is
    // null only once it is destroyed.
    if (self)
        m_isNameSent = false;
    if (!guard.isWanted())
        return;
    if (result != 0)
        ShowToast(ToastWarning, tr("modify failed, please try again"), nullptr);
    else
        m_auditTimer.start(auditDelayMs);
}

void WgtPathConfig::checkAudit()
{
    // Uses the same series as the submission, so that a newer one makes this verdict unwanted.
    const RequestGuard guard(this, m_nameChanges);
    Audit audit;
    RunTaskInside(tr("Modification in progress, please wait"), this, [&] { audit = fetchAudit(); });
    if (!guard.isWanted())
        return;
    // After a failed request the verdict is still Pending, which shows the auditing text and
    // adopts nothing.
    ShowToast(audit.verdict == Approved ? ToastDone : ToastWarning, verdictText(audit.verdict), nullptr);
    if (audit.verdict == Approved)
        adoptName(audit.nameInForce);
}

QString WgtPathConfig::verdictText(int checkResult)
{
    // For example, 200 gives the success text, 380 the one about advertisement, and an unlisted
    // 390 the general refusal.
    switch (checkResult) {
    case Pending:
        return tr("Auditing...");
    case Approved:
        return tr("modify succeed");
    case Politics:
        return tr("input content involves politics");
    case Crime:
        return tr("input content involves black");
    case Obscenity:
        return tr("input content involves yellow");
    case Fraud:
        return tr("input content involves swindle");
    case Advert:
        return tr("input content involves advertisement");
    default:
        return tr("input content involves Illegal");
    }
}
