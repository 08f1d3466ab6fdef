// What an administrator runs on the server when the user has no rights there. The program never runs it.
import { ZvError } from '../../errors/zv-error.ts';
import { READER_LOGIN } from '../sql/admin-guard.ts';
import { UnsafeSqlError } from '../sql/errors.ts';
import { readerGrantStatements, readerLoginStatements } from '../sql/reader-login.ts';
import { lines, powershellScript, remoteNotes } from './powershell-script.ts';
import {
  DEFAULT_INSTANCE,
  isDefaultInstance,
  isHostText,
  isInstanceName,
  isLocalHostName,
  meansDefaultInstance,
} from './server-names.ts';

/**
 * Takes the place of the name in the statements and in the file name when no database was chosen;
 * the notes then ask the user to replace it.
 */
export const DATABASE_PLACEHOLDER = 'VERI_TABANI_ADINI_YAZIN';
/** Too plain for a password policy, so that a script that was run unchanged fails. */
export const SCRIPT_PASSWORD_PLACEHOLDER = 'PAROLAYIBURAYAYAZIN';
/**
 * The major version number of SQL Server 2012. The script is written without asking the server for
 * its version, so the grants are built for the oldest release that its header names.
 */
const SQL_SERVER_2012 = 11;

export const SCRIPT_TITLES = {
  powershell: 'Hazırlık betiği (PowerShell)',
  sql: 'Okuyucu kullanıcı betiği (SQL)',
} as const;
export type ScriptKind = keyof typeof SCRIPT_TITLES;

/**
 * Marks a refusal whose message is meant for the user, so that scripts can tell it from a program
 * error.
 */
class ScriptInputError extends Error {
  override readonly name = 'ScriptInputError';
}

function scriptTargetHost(text: string | null): string | null {
  const host = text?.trim();
  // Local names are sorted out before the pattern check, because "(local)" has parentheses that
  // isHostText refuses. Null means that no other machine is involved.
  if (!host || isLocalHostName(host)) return null;
  if (!isHostText(host))
    throw new ScriptInputError('Ana makine adı yalnız harf, rakam, nokta, tire ve iki nokta içerebilir.');
  return host;
}

function scriptInstanceName(text: string): string {
  // Keeps what follows the last backslash: "SRV\ZRV" gives "ZRV". Without a backslash lastIndexOf
  // gives -1, the cut starts at 0 and the whole text counts as the instance.
  const name = text.slice(text.lastIndexOf('\\') + 1).trim();
  // Comes before isInstanceName, which would refuse an empty text, "." and "(local)".
  // "mssqlserver" in any letter case becomes the one spelling that BODY compares with.
  if (meansDefaultInstance(name) || isDefaultInstance(name)) return DEFAULT_INSTANCE;
  if (!isInstanceName(name))
    throw new ScriptInputError(
      'Örnek adı yalnız harf, rakam, alt çizgi, tire, $ ve # içerebilir (en fazla 32 karakter).',
    );
  return name;
}

function sqlScript(databases: readonly string[]): string {
  // The login comes first, since the grants are for it. The placeholder goes in as the password,
  // for the administrator to replace before running the script.
  const statements = [
    ...readerLoginStatements(databases[0] ?? DATABASE_PLACEHOLDER, SCRIPT_PASSWORD_PLACEHOLDER),
    ...readerGrantStatements(databases, SQL_SERVER_2012),
  ];
  // GO isn't SQL but a batch separator of Management Studio and sqlcmd, which know it only on a
  // line of its own; hence the separate entry after each statement.
  return lines([
    `-- Zevra — salt okunur okuyucu kullanıcı (${READER_LOGIN})`,
    `-- Veri tabanı: ${databases.join(', ')}`,
    '--',
    `-- Ne yapar: ${READER_LOGIN} girişini açar (varsa parolasını yeniler) ve yalnız bu veri tabanlarında okuma rolünü`,
    '-- (db_datareader) ve yazma yasağı rolünü (db_denydatawriter) verir. Hiçbir yazma veya yönetici yetkisi verilmez.',
    '--',
    '-- Nasıl kullanılır:',
    `--   1. Aşağıda iki yerde geçen ${SCRIPT_PASSWORD_PLACEHOLDER} yerine aynı güçlü parolayı yazın`,
    '--      (büyük ve küçük harf, rakam ve işaret; en az 12 karakter).',
    '--   2. Betiği SQL Server Management Studio veya sqlcmd ile, sunucuda yönetici yetkili bir kimlikle bir kez çalıştırın.',
    `--   3. Zevra'da kullanıcı adı ${READER_LOGIN} ve bu parolayla bağlantıyı test edin.`,
    '-- Yönetici parolası Zevra’ya girilmez ve saklanmaz. Bu betik SQL Server 2012 ve sonrası içindir.',
    '',
    ...statements.flatMap((statement) => [`${statement};`, 'GO']),
  ]);
}

/**
 * Replaces each run of other characters with one underscore, as a host may hold colons that
 * Windows file names don't allow: "fe80::1" becomes "fe80_1". Turkish letters stay.
 */
const safeFilePart = (text: string) => text.replace(/[^\p{L}\p{N}._-]+/gu, '_').slice(0, 60);

interface ScriptOrder {
  instance: string | null;
  targetHost: string | null;
  database: string | null;
  databases: readonly string[];
}

function preparationScripts(order: ScriptOrder) {
  // A missing instance becomes an empty text, which scriptInstanceName reads as the default
  // instance.
  const instance = scriptInstanceName(order.instance ?? '');
  const host = scriptTargetHost(order.targetHost);
  // Joins the list and the single database, trims the names, drops blank ones and then removes
  // repeats: " A " and "B" with "A" give A and B. Letter case counts in the comparison.
  const chosen = [...new Set([...order.databases, order.database].flatMap((name) => name?.trim() || []))];
  // The first name goes into the file name and the others are only counted there: A, B and C give
  // "zevra-okuyucu-A-ve-2.sql". The default applies just when nothing was chosen, so sqlScript
  // gets at least one name.
  const [main = DATABASE_PLACEHOLDER, ...others] = chosen;
  const unchosen = `Veri tabanı seçilmediği için okuyucu betiğinde ${DATABASE_PLACEHOLDER} yazıyor; muhasebe programının veri tabanı adıyla değiştirin.`;
  return {
    powershell: powershellScript(instance, host),
    sql: sqlScript([main, ...others]),
    notes: [
      ...(host ? remoteNotes(host) : []),
      'SQL hizmeti yeniden başlar; Zirve kullanıcıları birkaç saniye bağlanamaz. Hazırlık betiğini mesai dışında çalıştırın.',
      'Zevra bu betikleri kendisi çalıştırmaz; yalnız gösterir, panoya kopyalar veya dosyaya kaydeder.',
      'PowerShell betiği SQL Server’ın kurulu olduğu bilgisayarda "Yönetici olarak çalıştır" ile açılan PowerShell penceresinde çalıştırılır.',
      `Okuyucu kullanıcı betiğinde ${SCRIPT_PASSWORD_PLACEHOLDER} yazan iki yere aynı güçlü parolayı yazın; parolayı Zevra’da bağlantı testinde girin.`,
      ...(chosen.length ? [] : [unchosen]),
    ],
    fileNames: {
      powershell: `zevra-sql-hazirlik-${host ? `${safeFilePart(host)}-` : ''}${safeFilePart(instance)}.ps1`,
      sql: `zevra-okuyucu-${safeFilePart(main)}${others.length ? `-ve-${others.length}` : ''}.sql`,
    },
  };
}

export function scripts(order: ScriptOrder): ReturnType<typeof preparationScripts> {
  try {
    return preparationScripts(order);
  } catch (error) {
    // Refused input becomes a validation error with its message unchanged. Anything else is thrown
    // on as it is, so that a program fault isn't shown to the user as a wrong entry.
    const refused = error instanceof ScriptInputError || error instanceof UnsafeSqlError;
    throw refused ? new ZvError('DOGRULAMA', error.message) : error;
  }
}
