#include "platform/download.h"

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>

#include "platform/files.h"
#include "platform/text.h"

struct TDownload::Inside {
    QNetworkAccessManager network;
    std::unique_ptr<QNetworkReply> reply;
    QTimer limit;
    TNewFile target;
    int64_t received = 0, most = 0;
    TState state = Running;

    void Store()
    {
        const QByteArray bytes = reply->isOpen() ? reply->readAll() : QByteArray();
        received += bytes.size();
        if (state == Running && (received > most || WriteFile(target.file, {bytes.data(), size_t(bytes.size())}) != StatusDone)) state = Failed;
        if (state == Failed && !reply->isFinished()) reply->abort();
    }
    void Finish()
    {
        Store();
        const bool complete = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt() == 200;       // not empty, unchanged or a piece
        const bool whole = state == Running && complete && reply->error() == QNetworkReply::NoError && FinishNewFile(target, true) == StatusDone;
        state = whole ? Whole : Failed;
        limit.stop();
    }
};

TDownload::TDownload(const std::string& address, std::string_view targetFile, const TDownloadLimits& limits) : inside(std::make_unique<Inside>())
{
    Inside& in = *inside;
    in.most = limits.bytes;
    if (StartNewFile(in.target, targetFile) != StatusDone) {
        in.state = Failed;
        return;
    }
    QNetworkRequest request(QUrl(QString::fromStdString(address)));
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    request.setTransferTimeout(30'000);                    // without a byte
    in.reply.reset(in.network.get(request));
    QObject::connect(in.reply.get(), &QNetworkReply::readyRead, [&in] { in.Store(); });
    QObject::connect(in.reply.get(), &QNetworkReply::finished, [&in] { in.Finish(); });
    QObject::connect(&in.limit, &QTimer::timeout, in.reply.get(), &QNetworkReply::abort);
    if (limits.milliseconds > 0) in.limit.start(limits.milliseconds);
}

TDownload::~TDownload()
{
    if (inside->reply) inside->reply->disconnect();
}

TDownload::TState TDownload::State() const { return inside->state; }
int64_t TDownload::Received() const { return inside->received; }

void TDownload::Wait()
{
    if (!inside->reply || inside->reply->isFinished()) return;
    QEventLoop loop;
    QObject::connect(inside->reply.get(), &QNetworkReply::finished, &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}

bool Download(const std::string& address, std::string_view targetFile, const TDownloadLimits& limits)
{
    TDownload download(address, targetFile, limits);
    download.Wait();
    return download.State() == TDownload::Whole;
}

std::string AddressPart(std::string_view name) { return QUrl::toPercentEncoding(QString::fromStdString(TextToUtf8(name))).toStdString(); }
