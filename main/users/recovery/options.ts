/*
 * Works out which ways of recovery to show for a name. Real users get their own key state and
 * masked address, while other names get decoys of the same shape, derived from a keyed digest of
 * the name.
 */
import { createHmac } from 'node:crypto';
import { PASSWORD_RECOVERY } from '#shared/access/sign-in.ts';
import type { Db } from '../../db/connection.ts';
import { activeRecoveryKey } from '../../db/stores/users/recovery-keys.ts';
import { listRecoveryEmailDomains, type UserRow } from '../../db/stores/users/users.ts';

export interface RecoveryOptions {
  keyAvailable: boolean;
  maskedEmail: string | null;
}

const DECOY_LETTERS = 'abcdefghiklmnoprstuyz';

const masked = (letter: string, domain: string) => `${letter}***@${domain}`;

/** "a***@ornek.com" */
export function maskEmail(email: string): string {
  const [name = '', domain = ''] = email.split('@');
  return masked(name.charAt(0), domain);
}

export const optionsOf = (db: Db, user: UserRow): RecoveryOptions => ({
  keyAvailable: activeRecoveryKey(db, user.id) !== undefined,
  maskedEmail: user.recoveryEmail && maskEmail(user.recoveryEmail),
});

/** Options for a name that nobody has: always the same for one name, and like those of real users. */
export function decoyOptions(db: Db, username: string, decoySecret: string): RecoveryOptions {
  const digest = createHmac('sha256', decoySecret).update(username).digest();
  // Domains already in use here make a decoy address look like a real one; the fixed list serves
  // only when there are none.
  const known = listRecoveryEmailDomains(db);
  const domains = known.length ? known : PASSWORD_RECOVERY.decoyDomains;
  // The remainder keeps the index in range: byte 45 with the 21 letters gives 3, which is 'd'.
  const pick = (choices: string | readonly string[], byte: number) =>
    choices[digest.readUInt8(byte) % choices.length] ?? '';
  // About two names in three show an address, each choice reading its own byte of the digest.
  const showsEmail = digest.readUInt8(1) % 3 !== 0;
  return {
    keyAvailable: digest.readUInt8(0) % 2 === 0,
    maskedEmail: showsEmail ? masked(pick(DECOY_LETTERS, 2), pick(domains, 3)) : null,
  };
}
