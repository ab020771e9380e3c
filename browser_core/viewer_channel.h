// One message at a time between two processes, and the separate viewer program that is driven through it.
#pragma once

#include "platform/base/types.h"

using ipcChannel = struct ipcChannelTag*;

struct ipcMessage {
    uint32_t length = 0; // with this field; the content follows
};

using ipcReceiveCallback = void (*)(const ipcMessage* message, void* user); // the message lives during the call
using ipcAbortCallback = int (*)(ipcChannel channel, int always1);          // 0 = stop waiting for the receiver

#pragma GCC visibility push(default)
extern "C" {
ipcChannel ipcOpenChannel(const char* key, ipcReceiveCallback receive, ipcAbortCallback abort, void* user,
                          uint32_t maximumSize);
void ipcCloseChannel(ipcChannel channel);
int ipcGenerateKeyword(char* buffer, int size); // room for size characters and a zero; the length written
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
