import { TOTP as Authenticator, Secret } from 'otpauth';
import { TOTP } from '#shared/access/sign-in.ts';
import { group } from '../../security/random-code.ts';

const { digits, periodSeconds: period, toleranceSeconds, issuer } = TOTP;
const SECRET_BYTES = 20;
const MANUAL_KEY_GROUP = 4;

/** What a user reads into his authenticator application. */
export interface Enrolment {
  /** Base32. */
  secret: string;
  qrDataUrl: string;
  /** The secret in groups, for typing by hand. */
  manualKey: string;
  issuer: string;
  label: string;
}

export async function newEnrolment(label: string): Promise<Enrolment> {
  const { toDataURL } = await import('qrcode');
  const secret = new Secret({ size: SECRET_BYTES });
  const address = new Authenticator({ issuer, label, secret, digits, period }).toString();
  const { base32 } = secret;
  return {
    secret: base32,
    qrDataUrl: await toDataURL(address),
    manualKey: group(base32, MANUAL_KEY_GROUP, ' '),
    issuer,
    label,
  };
}

/** The time step of a right code, or null. Only steps after the last used one count: no code works twice. */
export function verifyTotp(
  secret: string,
  code: string,
  nowMs: number,
  lastUsedStep: number | null,
): number | null {
  if (!/^\d{6}$/.test(code)) return null;
  try {
    const delta = Authenticator.validate({
      token: code,
      secret: Secret.fromBase32(secret),
      digits,
      period,
      timestamp: nowMs,
      window: toleranceSeconds / period,
      afterCounter: lastUsedStep,
    });
    return delta === null ? null : Authenticator.counter({ period, timestamp: nowMs }) + delta;
  } catch {
    return null; // A secret that is none.
  }
}
