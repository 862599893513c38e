/** The platform layer as the tests' browser loads it. */
import * as device from "../../../src/platform/device.ts";
import {
  requestDevice,
  subscribeDeviceEvent,
  subscribeDeviceLoss,
} from "../../../src/platform/device-channel.ts";
import { documentsFolder, FileHandle } from "../../../src/platform/files.ts";
import { keyValue } from "../../../src/platform/key-value.ts";
import { findNativeModule } from "../../../src/platform/native.ts";

export const platform = {
  ...device,
  documentsFolder,
  FileHandle,
  findNativeModule,
  keyValue,
  requestDevice,
  subscribeDeviceEvent,
  subscribeDeviceLoss,
};
Object.assign(window, { platform });
