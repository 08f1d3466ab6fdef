/*
 * Checks the sender's address, then hands the name, the payload and a filtered context of each
 * message to the router. A message or context that is no object becomes an empty record in
 * fieldsOf, so its fields are undefined and reading them doesn't throw.
 */
import type { IpcResult } from '#shared/contracts/result.ts';
import type { BridgeHandler } from '#shell/types.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { isTrustedAppUrl } from '../security/app-url.ts';
import type { Router } from './router.ts';

const UNTRUSTED: IpcResult = {
  ok: false,
  error: { code: 'YETKI_YOK', message: 'Bu kaynaktan gelen çağrı kabul edilmez.' },
};

/** Answers the window's calls: only pages of the program itself reach the router. */
export const registerIpc =
  (router: Router, logger: Logger, devOrigin?: string): BridgeHandler =>
  async (message, senderUrl) => {
    const { name, payload, context } = fieldsOf(message);
    if (!isTrustedAppUrl(senderUrl, devOrigin)) {
      logger.warn('Güvenilmeyen kaynaktan IPC çağrısı reddedildi.', { name, senderUrl });
      return UNTRUSTED;
    }
    const { gecici, work } = fieldsOf(context);
    // Values of the wrong type are dropped: gecici counts only as true itself, so 1 or 'true' is
    // left out.
    return router.dispatch(name, payload, {
      ...(gecici === true && { gecici }),
      ...(typeof work === 'string' && { work }),
    });
  };

const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? { ...value } : {};
