import { generateKeyPairSync, sign } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { PASSWORD_RECOVERY } from '#shared/access/sign-in.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';

const { publicKey, privateKey } = generateKeyPairSync('ed25519');
export const RESET_SERVICE_KEY = publicKey.export({ type: 'spki', format: 'pem' }).toString();

/** What the service answers to a right code. */
export function signedApproval(fields: object) {
  const approval = { v: 1, appId: PASSWORD_RECOVERY.appId, ...fields };
  return {
    approval,
    signature: sign(null, Buffer.from(canonicalJson(approval)), privateKey).toString('base64'),
  };
}

/** The maker's password-reset service on the loopback address, with a key of its own; it answers what a test says. */
export async function startResetService() {
  const requests: unknown[] = [];
  let reply = { status: 500, body: {} as unknown };
  const server = createServer(async (request, response) => {
    requests.push(await json(request));
    response.writeHead(reply.status).end(JSON.stringify(reply.body));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  server.unref();
  const { port } = server.address() as AddressInfo;
  const answer = (status: number, body: unknown) => {
    reply = { status, body };
  };
  return {
    requests,
    answer,
    /** The approval of a right code; some of its fields may be changed after it was signed. */
    approve(fields: object, changedLater: object = {}) {
      const { approval, signature } = signedApproval(fields);
      answer(200, { approval: { ...approval, ...changedLater }, signature });
    },
    /** Makes a program talk to this service and believe it. */
    connect(platform: PlatformAdapters) {
      platform.networkEnabled = true;
      platform.resetServiceKey = RESET_SERVICE_KEY;
      platform.fetchImpl = (url, options) =>
        fetch(`http://127.0.0.1:${port}${new URL(String(url)).pathname}`, options);
    },
  };
}
