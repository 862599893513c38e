/**
 * Requests from the page to the device host. Each one is a POST of JSON that names a method; the
 * answer is the method's result or the reason why it failed. A request without an answer throws,
 * so that a lost connection never reads as "there is no such file".
 */

/** A request that the device host refused or never answered. `code` is a short machine code. */
export class DeviceError extends Error {
  override name = "DeviceError";
  readonly code: string;

  constructor(code: string, message: string) {
    super(message);
    this.code = code;
  }
}

/** Names this load of the page; the host lets one page at a time work. */
export const pageId = Array.from(crypto.getRandomValues(new Uint8Array(16)), (b) =>
  b.toString(16).padStart(2, "0"),
).join("");

const HEADERS = { "Content-Type": "application/json", "X-Kawung-Page": pageId };
const NO_ANSWER = "Program perangkat tidak menjawab. Jalankan lagi «npm start», lalu muat ulang.";

export async function callDevice(method: string, params: object = {}): Promise<unknown> {
  let status: number;
  let text: string;
  try {
    const response = await fetch(`/device/${method}`, {
      method: "POST",
      headers: HEADERS,
      body: JSON.stringify(params),
    });
    status = response.status;
    text = await response.text();
  } catch {
    throw new DeviceError("NO_ANSWER", NO_ANSWER);
  }
  return readAnswer(status, text);
}

/** Blocks the page until the host answers: for storage that its callers use synchronously. */
export function callDeviceSync(method: string, params: object = {}): unknown {
  const request = new XMLHttpRequest();
  try {
    request.open("POST", `/device/${method}`, false);
    for (const [name, value] of Object.entries(HEADERS)) request.setRequestHeader(name, value);
    request.send(JSON.stringify(params));
  } catch {
    throw new DeviceError("NO_ANSWER", NO_ANSWER);
  }
  return readAnswer(request.status, request.responseText);
}

function readAnswer(status: number, text: string): unknown {
  let answer: unknown;
  try {
    answer = JSON.parse(text);
  } catch {
    throw new DeviceError("NO_ANSWER", NO_ANSWER);
  }
  if (typeof answer !== "object" || answer === null) throw new DeviceError("NO_ANSWER", NO_ANSWER);
  if (status === 200 && "result" in answer) return answer.result;
  const code = "code" in answer && typeof answer.code === "string" ? answer.code : "FAILED";
  const message = "message" in answer && typeof answer.message === "string" ? answer.message : code;
  throw new DeviceError(code, message);
}
