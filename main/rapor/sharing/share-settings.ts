/*
 * Reads, checks and saves the share settings, the sealed SMTP password and the last SMTP test,
 * each under its own key. Reading is lenient and falls back to defaults, while saving is strict
 * and refuses incomplete accounts and outdated versions. A save also decides what outlives a
 * change of server: a new host drops the old password, and a new host or port drops the last test.
 */
import { z } from 'zod';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  lastSmtpTestSchema,
  type paylasimAyarlarKaydet,
  type ShareSettingsView,
} from '#shared/contracts/rapor/paylasim.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { EMAIL_CHANNELS, WHATSAPP_MODES } from '#shared/rapor/sharing/channels.ts';
import { isSameSmtpHost, SMTP_DEFAULT_PORTS, SMTP_SECURITY_MODES } from '#shared/rapor/sharing/smtp.ts';
import { PAYLASIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';
import type { KeyProtector } from '../../security/key-protector.ts';
import {
  clearSecret,
  hasSecret,
  readSecret,
  storeSecret,
  tryReadSecret,
} from '../../security/sealed-secrets.ts';

const {
  settings: SHARE_SETTINGS_KEY,
  smtpPassword: SMTP_PASSWORD_SECRET_KEY,
  smtpLastTest: SMTP_LAST_TEST_KEY,
} = PAYLASIM_SETTING_KEYS;

/**
 * A missing field, an empty string or a value of another type all read as null, so later code
 * needs to test for null only.
 */
const text = z.string().min(1).nullable().catch(null);
const smtpSettings = z.object({
  fromName: text,
  fromAddress: text,
  host: text,
  port: z.int().nullable().catch(null),
  security: z.enum(SMTP_SECURITY_MODES).catch('starttls'),
  username: text,
  /** When and by whom the present server and port were saved. */
  definedAt: text,
  definedBy: text,
});
/**
 * Each field falls back on its own: a stored port of the wrong type becomes null and the host
 * beside it survives.
 */
const shareSettings = z.object({
  emailChannel: z.enum(EMAIL_CHANNELS).nullable().catch(null),
  whatsappMode: z.enum(WHATSAPP_MODES).catch('sor'),
  smtp: smtpSettings.catch(() => smtpSettings.parse({})),
});
export type ShareSettings = z.output<typeof shareSettings>;

/**
 * The catches above cover single fields. A stored value that isn't an object at all fails the
 * parse, and the defaults take its place.
 */
export const readShareSettings = (db: Db): ShareSettings =>
  shareSettings.safeParse(getSetting(db, SHARE_SETTINGS_KEY)).data ?? shareSettings.parse({});

/**
 * Gives null when the key protector is unavailable, so an SMTP test then goes out without a
 * password instead of stopping here.
 */
export const readSmtpPassword = (db: Db, protector: KeyProtector): string | null =>
  protector.available()
    ? readSecret(db, protector, SMTP_PASSWORD_SECRET_KEY, {
        unreadableMessage:
          'Kayıtlı SMTP parolası bu bilgisayarda açılamadı (veriler başka bir bilgisayardan geri yüklenmiş olabilir). Yönetim > Ayarlar ve Hesabım > Paylaşım bölümünde parolayı yeniden girip kaydedin.',
      })
    : null;

/** Whom mail is sent as, and over which server. */
export interface SmtpAccount {
  host: string;
  port: number;
  security: ShareSettings['smtp']['security'];
  username: string | null;
  fromAddress: string;
  fromName: string | null;
}

/**
 * Host, port and sender address must all be there; the user name and sender name may be null. This
 * also decides the 'configured' flag that the window gets.
 */
export function smtpAccountOf({ smtp }: ShareSettings): SmtpAccount | null {
  const { host, port, security, username, fromAddress, fromName } = smtp;
  if (host === null || port === null || fromAddress === null) return null;
  return { host, port, security, username, fromAddress, fromName };
}

/**
 * The password itself never goes into this view, only flags on whether it is set and can be
 * opened. The version is null until the first save, and the window must send it back with its
 * change.
 */
export function toShareSettingsDto(db: Db, protector: KeyProtector): ShareSettingsView {
  const settings = readShareSettings(db);
  return {
    ...settings,
    version: getSettingRow(db, SHARE_SETTINGS_KEY)?.version ?? null,
    smtp: {
      ...settings.smtp,
      configured: smtpAccountOf(settings) !== null,
      passwordSet: hasSecret(db, SMTP_PASSWORD_SECRET_KEY),
      passwordUnreadable: tryReadSecret(db, protector, SMTP_PASSWORD_SECRET_KEY).unreadable,
      keychainAvailable: protector.available(),
      lastTest: lastSmtpTestSchema.safeParse(getSetting(db, SMTP_LAST_TEST_KEY)).data ?? null,
    },
  };
}

/** What the audit trail keeps of the settings. */
export const auditView = ({ emailChannel, whatsappMode, smtp }: ShareSettings) => ({
  emailChannel,
  whatsappMode,
  smtpHost: smtp.host,
  smtpPort: smtp.port,
  smtpSecurity: smtp.security,
  smtpFrom: smtp.fromAddress,
  smtpUser: smtp.username,
});

type ShareSettingsChange = InputOf<typeof paylasimAyarlarKaydet>;

function assertComplete({ emailChannel, smtp }: ShareSettingsChange): void {
  const { host, fromAddress, username, password, clearPassword } = smtp;
  // Filling in one of these fields, or choosing the SMTP channel, calls for a whole account. An
  // empty string counts as not filled in. A missing port is no error, since saveShareSettings puts
  // in a default.
  if (emailChannel === 'smtp' || host || fromAddress || username || password) {
    if (!host) throw fieldError('smtp.host', 'SMTP sunucusunun adını yazın (ör. smtp.sirketiniz.com.tr).');
    if (!fromAddress) throw fieldError('smtp.fromAddress', 'Gönderen e-posta adresini yazın.');
  }
  if (password && clearPassword)
    throw fieldError('smtp.password', 'Parolayı hem değiştirip hem silemezsiniz; birini seçin.');
}

/**
 * The version is checked before the fields, and both before anything is written. The settings go
 * in ahead of the password, so a password that can't be stored throws after the first write and
 * relies on the caller's transaction to undo it.
 */
export function saveShareSettings(repo: RepoContext, protector: KeyProtector, change: ShareSettingsChange) {
  const { db, now, userId } = repo;
  const before = readShareSettings(db);
  const current = getSettingRow(db, SHARE_SETTINGS_KEY);
  // Two windows that both read version 3 can't both save: the first makes it 4, and the second is
  // refused and given the current row. A null version stands for settings that were never saved.
  if ((current?.version ?? null) !== change.version)
    throw new ZvError('SURUM_CAKISMASI', null, { table: 'settings', id: SHARE_SETTINGS_KEY, current });
  assertComplete(change);

  // The password is taken out here so that it can't end up in the settings row or its history.
  const { password, clearPassword, ...smtp } = change.smtp;
  // A typed port wins. With a host and no port the security mode decides, 465 for 'ssl' and 587
  // for 'starttls'; without either the port stays null.
  const port = smtp.port ?? (smtp.host ? SMTP_DEFAULT_PORTS[smtp.security] : null);
  const hostChanged = !isSameSmtpHost(smtp.host, before.smtp.host);
  // A new port on the same host makes the last test worthless but keeps the password, which
  // depends on the host alone.
  const endpointChanged = hostChanged || port !== before.smtp.port;
  // Changing only the sender's name, for instance, keeps the earlier time and user.
  const { definedAt, definedBy } = endpointChanged ? { definedAt: now, definedBy: userId } : before.smtp;
  const after: ShareSettings = {
    emailChannel: change.emailChannel,
    whatsappMode: change.whatsappMode,
    smtp: {
      ...smtp,
      port,
      definedAt: smtp.host ? definedAt : null,
      definedBy: smtp.host ? definedBy : null,
    },
  };
  putSetting(repo, SHARE_SETTINGS_KEY, after, { reason: 'Paylaşım ayarları güncellendi.' });
  // Nothing is written when no test result is stored.
  if (endpointChanged && getSetting(db, SMTP_LAST_TEST_KEY)) keepLastTest(repo, null);
  return {
    before,
    after,
    smtpDefined: endpointChanged && smtp.host !== null && port !== null,
    // A stored password is never sent to a server that it wasn't typed for.
    credentialChanged: savePassword(repo, protector, password, clearPassword || hostChanged),
  };
}

/** Tells whether the stored password changed. */
function savePassword(
  repo: RepoContext,
  protector: KeyProtector,
  password: string | undefined,
  clear: boolean,
): boolean {
  // A new password wins over clearing: typed together with a new host, it replaces the old one.
  // Without a new password the stored one goes only if the caller asked for that.
  if (!password) return clear && clearSecret(repo, SMTP_PASSWORD_SECRET_KEY);
  storeSecret(repo, protector, SMTP_PASSWORD_SECRET_KEY, password, {
    unavailableMessage:
      'Windows anahtar deposu kullanılamıyor; SMTP parolası güvenli saklanamadığı için kaydedilmedi.',
  });
  // Typing the same password again also counts as a change, since the old one isn't compared.
  return true;
}

/**
 * Null wipes the result. It is stored without history, so repeated tests add no rows there.
 */
export const keepLastTest = (repo: RepoContext, test: z.output<typeof lastSmtpTestSchema> | null): void => {
  putSetting(repo, SMTP_LAST_TEST_KEY, test, { history: false });
};
