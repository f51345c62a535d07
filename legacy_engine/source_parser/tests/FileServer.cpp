/*
 * A small HTTP server on the loopback interface. One thread accepts a connection, answers a single
 * request from the home folder and closes it before it takes the next. Tests change the atomic
 * members while it runs to get redirects, silence, partial content or responses that break off.
 */
#include "FileServer.h"

#include <gtest/gtest.h>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <sstream>

FileServer::FileServer() : m_listener(socket(AF_INET, SOCK_STREAM, 0))
{
    // Port 0 lets the system choose a free one, which getsockname reads back for the URL. Servers
    // of parallel tests so do not collide.
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    EXPECT_EQ(bind(m_listener, reinterpret_cast<sockaddr *>(&address), size) | listen(m_listener, 5), 0);
    getsockname(m_listener, reinterpret_cast<sockaddr *>(&address), &size);
    m_url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
    m_thread = std::thread([this] {
        // Closing in the loop header covers every return from serve. The loop ends when accept
        // fails.
        for (int client; (client = accept(m_listener, nullptr, nullptr)) >= 0; close(client))
            serve(client);
    });
}

FileServer::~FileServer()
{
    // Shutting down wakes the thread from accept. The descriptor is closed after the join, so its
    // number cannot be reused while the thread still has it.
    shutdown(m_listener, SHUT_RDWR);
    m_thread.join();
    close(m_listener);
}

void FileServer::serve(int client)
{
    char buffer[4096];
    // A failed recv gives an empty request, which has no slash and is dropped.
    const std::string request(buffer, std::max<ssize_t>(0, recv(client, buffer, sizeof buffer, 0)));
    const size_t slash = request.find('/');
    if (slash == request.npos)
        return;
    if (isSilent) {
        recv(client, buffer, sizeof buffer, 0); // until the client gives up
        return;
    }
    // "GET /clip.mp4?x=1 HTTP/1.1" has its slash at 4 and the question mark at 13, which leaves
    // the 8 characters "clip.mp4".
    const std::string name = request.substr(slash + 1, request.find_first_of(" ?", slash) - slash - 1);
    if (name == redirectingName) {
        ++redirectCount;
        const std::string response = "HTTP/1.1 302 Found\r\nLocation: /" + name + "\r\nContent-Length: 0\r\n\r\n";
        send(client, response.data(), response.size(), MSG_NOSIGNAL);
        return;
    }
    if (name.rfind(endlessName, 0) == 0)
        return sendEndless(client);
    std::ifstream file(std::string(getenv("HOME")) + '/' + name, std::ios::binary);
    std::ostringstream content;
    content << file.rdbuf();
    std::string body = content.str();

    const size_t size = body.size(), range = request.find("Range: bytes=");
    const bool isRange = range != request.npos && kind != Simple && kind != Proxied;
    // stoul stops at the dash, so "bytes=500-" gives 500.
    const size_t start = isRange ? std::stoul(request.substr(range + 13)) : 0;
    const bool isPart = isRange && !(kind == Thrifty && start == 0);
    std::string head = !file.is_open() ? "404 Not Found" : start > size ? "416 Range Not Satisfiable" : "200 OK";
    body.erase(0, start);
    if (isPart && start < size) {
        body.resize(std::min<size_t>(body.size(), kind == InParts ? 100'000 : size));
        // The last byte is inclusive: 250000 bytes asked for from 200000 on give
        // "200000-249999/250000".
        head = "206 Partial Content\r\nContent-Range: bytes " + std::to_string(start) + "-" +
               std::to_string(start + body.size() - 1) + "/" + std::to_string(size);
    }
    if (kind == Thrifty || kind == Proxied)
        head += "\r\nAccept-Ranges: bytes";
    if (kind == Simple) {
        std::ostringstream chunk;
        // One chunk holds the whole file, with its size in hexadecimal, and an empty chunk ends
        // it. A Simple response starts at 0, so size is also the length of the body.
        chunk << std::hex << size << "\r\n" << body << "\r\n0\r\n\r\n";
        body = chunk.str();
        head += "\r\nTransfer-Encoding: chunked";
    } else {
        head += "\r\nContent-Length: " + std::to_string(body.size());
    }
    head = "HTTP/1.1 " + head + "\r\nConnection: close\r\n\r\n";
    // Cut after Content-Length was written, so the client can tell that bytes are missing. Bodies
    // that are short enough do not use up the count.
    if (body.size() > cutLength && cutCount > 0) {
        --cutCount;
        body.resize(cutLength);
    }
    const std::string response = head + body;
    for (size_t sent = 0; sent < response.size();) {
        // send may take just a part. MSG_NOSIGNAL turns a client that has left into an error
        // instead of a signal that ends the test.
        const ssize_t size = send(client, &response[sent], response.size() - sent, MSG_NOSIGNAL);
        if (size <= 0)
            return;
        sent += size_t(size);
    }
}

void FileServer::sendEndless(int client)
{
    std::string text = "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n#EXTM3U\n#EXT-X-TARGETDURATION:2\n";
    // At least 64 MiB in all. There is no Content-Length, so the body lasts until the connection
    // closes, and the flag is set only if the client took everything.
    for (int i = 0; i < 64; ++i) {
        while (text.size() < 1 << 20)
            text += "#EXTINF:2,\nclip0.ts\n";
        for (size_t sent = 0; sent < text.size();) {
            const ssize_t size = send(client, &text[sent], text.size() - sent, MSG_NOSIGNAL);
            if (size <= 0)
                return;
            sent += size_t(size);
        }
        text.clear();
    }
    isEndlessRead = true;
}
