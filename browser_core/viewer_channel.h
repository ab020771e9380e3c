// A channel that transfers one message at a time between two processes, and the functions that control the separate
// viewer program.
#pragma once

#include "platform/base/types.h"

using ipcChannel = struct ipcChannelTag*;

struct ipcMessage {
    uint32_t length = 0; // including this field; the content follows
};

using ipcReceiveCallback = void (*)(const ipcMessage* message, void* user); // `message` is valid only during the call
using ipcAbortCallback = int (*)(ipcChannel channel, int always1); // returns 0 to stop waiting for the receiver

#pragma GCC visibility push(default)
extern "C" {
ipcChannel ipcOpenChannel(const char* key, ipcReceiveCallback receive, ipcAbortCallback abort, void* user,
                          uint32_t maximumSize);
void ipcCloseChannel(ipcChannel channel);
// The buffer must have room for size + 1 characters. Returns the length with the terminating zero, but at most `size`.
int ipcGenerateKeyword(char* buffer, int size);
int ipcPostData(ipcChannel channel, const ipcMessage* message);
void ipcCheckForData(ipcChannel channel);

ipcChannel ipcStartKViewer(ipcReceiveCallback receive, ipcAbortCallback abort, void* user);
void ipcStopKViewer(ipcChannel channel);
void ipcTerminateKViewer(ipcChannel channel);
void ipcShowKViewer(ipcChannel channel, int show);
void ipcOpenFileKViewer(ipcChannel channel, const char* path);
void ipcConvertFileKViewer(ipcChannel channel, const char* path);
}
#pragma GCC visibility pop
