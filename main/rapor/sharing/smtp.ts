/*
 * Sends mail and tests logins over a transport that is opened for one use and closed after it, and
 * turns failures into log fields and sentences for the user. Both sendSmtp and verifySmtp pass
 * through withTransport, which refuses a server other than the saved one before a transport is
 * made. Failures are thrown as they are, and the caller passes them to smtpErrorDetails and
 * smtpErrorMessage.
 */
import { isValidSmtpHost, isValidSmtpPort, normalizeSmtpHost } from '#shared/rapor/sharing/smtp.ts';
import type { ShareSystem } from '../../runtime/platform/share-system.ts';
import type { SmtpConfig, SmtpMail, SmtpTransport } from '../../runtime/platform/smtp-transport.ts';
import type { SmtpAccount } from './share-settings.ts';

export const SMTP_CONNECTION_TIMEOUT_MS = 15_000;
export const SMTP_GREETING_TIMEOUT_MS = 15_000;
/**
 * Longer than the other two limits, as it also covers the time when a large attachment is under
 * way.
 */
export const SMTP_SOCKET_TIMEOUT_MS = 60_000;

/** Its message is for the user. */
export class SmtpNotAllowedError extends Error {
  /**
   * Without this the name would be the inherited 'Error'.
   */
  override readonly name = 'SmtpNotAllowedError';
}

interface Endpoint {
  host: string;
  port: number;
}

/** Mail goes to the server that was saved in the settings and to no other. */
export function assertSmtpEndpointAllowed(
  requested: Endpoint,
  saved: { host: string | null; port: number | null } | null,
): void {
  // The order of the three checks picks the message: nothing saved, then saved but invalid, then a
  // different server.
  if (!saved?.host || saved.port === null)
    throw new SmtpNotAllowedError(
      'SMTP sunucusu tanımlı olmadığı için e-posta gönderilmedi. Yönetim > Ayarlar ve Hesabım > Paylaşım bölümünden sunucuyu kaydedin.',
    );
  if (!isValidSmtpHost(saved.host) || !isValidSmtpPort(saved.port))
    throw new SmtpNotAllowedError(
      'Kayıtlı SMTP sunucusu veya portu geçersiz olduğu için bağlantı kurulmadı. Yönetim > Ayarlar ve Hesabım > Paylaşım bölümünden düzeltin.',
    );
  // Hosts are compared in normalized form, so 'Posta.ada.com.tr.' equals 'posta.ada.com.tr'. Ports
  // must be equal as they stand: 25 is refused where 587 is saved.
  if (normalizeSmtpHost(requested.host) !== normalizeSmtpHost(saved.host) || requested.port !== saved.port)
    throw new SmtpNotAllowedError(
      'Yalnız Yönetim > Ayarlar ve Hesabım > Paylaşım bölümünde kaydedilen SMTP sunucusuna bağlanılabilir; istenen sunucu kayıtlı olanla aynı değil.',
    );
}

const configOf = ({ host, port, security, username }: SmtpAccount, password: string | null): SmtpConfig => ({
  host,
  port,
  security,
  username,
  password,
  connectionTimeoutMs: SMTP_CONNECTION_TIMEOUT_MS,
  greetingTimeoutMs: SMTP_GREETING_TIMEOUT_MS,
  socketTimeoutMs: SMTP_SOCKET_TIMEOUT_MS,
});

/**
 * Account and saved server are separate so that an account read earlier can be checked against the
 * settings of the moment.
 */
export interface SmtpAccess {
  system: Pick<ShareSystem, 'createSmtpTransport'>;
  account: SmtpAccount;
  /** The server that the settings name now. */
  saved: { host: string | null; port: number | null };
  password: string | null;
}

async function withTransport<Result>(
  { system, account, saved, password }: SmtpAccess,
  use: (transport: SmtpTransport) => Promise<Result>,
): Promise<Result> {
  // Has to come first: a refused server must not get a transport, nor the password that goes into
  // its configuration.
  assertSmtpEndpointAllowed(account, saved);
  const transport = await system.createSmtpTransport(configOf(account, password));
  try {
    // The await is needed. A bare return of the promise would run the finally block at once and
    // close the transport while the mail is still on its way.
    return await use(transport);
  } finally {
    // Runs after success and failure alike. If making the transport fails, the try is never
    // entered and there is nothing to close.
    transport.close();
  }
}

/**
 * Callers can't choose a sender: the type leaves 'from' out, and the account's name and address
 * are put in last. Each call opens its own transport, so a login test followed by a mail connects
 * twice.
 */
export const sendSmtp = (access: SmtpAccess, mail: Omit<SmtpMail, 'from'>) => {
  const { fromName: name, fromAddress: address } = access.account;
  return withTransport(access, (transport) => transport.send({ ...mail, from: { name, address } }));
};

/** Connects and logs in, no more. */
export const verifySmtp = (access: SmtpAccess): Promise<void> =>
  withTransport(access, (transport) => transport.verify());

/** All that may be logged of a failure: the rest can hold addresses and logins. */
export function smtpErrorDetails(error: unknown) {
  // The spread copies only enumerable fields of the error itself, which leaves out the message and
  // stack of an ordinary Error. Anything that isn't an Error gives three nulls.
  const fields: Record<string, unknown> = error instanceof Error ? { ...error } : {};
  const { code, responseCode, command } = fields;
  return {
    code: typeof code === 'string' ? code : null,
    responseCode: typeof responseCode === 'number' ? responseCode : null,
    command: typeof command === 'string' ? (command.trim().split(/\s/)[0] ?? null) : null,
  };
}

/** The first row that names the client's error code or the server's reply tells what went wrong. */
const FAILURES: readonly { codes: readonly (string | number)[]; message: string }[] = [
  {
    // 530: the server wants a login, and none was given.
    codes: ['EAUTH', 'ENOAUTH', 535, 534, 530],
    message:
      'Kimlik doğrulama başarısız: kullanıcı adı veya parola hatalı ya da sunucu uygulama parolası istiyor. Yönetim > Ayarlar ve Hesabım > Paylaşım bölümünden hesap bilgilerini denetleyin.',
  },
  {
    codes: [552, 523, 'EMAXLIMIT'],
    message:
      'Ek boyutu sunucunun kabul ettiği sınırı aşıyor; ileti gönderilmedi. Dosyayı küçültün veya başka bir yolla paylaşın.',
  },
  {
    codes: ['EENVELOPE', 550, 553, 501],
    message:
      'Sunucu gönderen veya alıcı adresini reddetti. Adresleri ve gönderen e-posta adresinin bu hesaba ait olduğunu denetleyin.',
  },
  {
    codes: ['ETLS', 'EREQUIRETLS'],
    message:
      'Sunucuyla güvenli bağlantı kurulamadı. Gelişmiş ayarlarda güvenlik türünü ve portu denetleyin (STARTTLS için genellikle 587, SSL/TLS için 465).',
  },
  {
    codes: ['EDNS'],
    message: 'SMTP sunucusunun adı bulunamadı. Sunucu adını ve internet bağlantısını denetleyin.',
  },
  {
    codes: ['ETIMEDOUT', 'ECONNECTION', 'ESOCKET', 'ECONNREFUSED'],
    message:
      'SMTP sunucusuna bağlanılamadı: sunucu yanıt vermedi veya bağlantı kesildi. Sunucu adını, portu, güvenlik türünü ve internet bağlantısını denetleyin.',
  },
];

export function smtpErrorMessage(error: unknown): string {
  const { code, responseCode } = smtpErrorDetails(error);
  // The order of the table counts when code and reply point to different rows. EENVELOPE with
  // reply 552 gives the size message, because that row stands before the one for addresses.
  // Missing values are null here and match no row.
  const known = FAILURES.find(({ codes }) => codes.some((known) => known === code || known === responseCode));
  if (known) return known.message;
  // This error is thrown before any connection and has no code, so the table doesn't know it. Its
  // own text is shown, while the text of other unknown errors is held back.
  if (error instanceof SmtpNotAllowedError) return error.message;
  return 'E-posta gönderilemedi: sunucu beklenmeyen bir yanıt verdi. Yönetim > Ayarlar ve Hesabım > Paylaşım bölümünden Bağlantıyı test et ile hesabı deneyin.';
}
