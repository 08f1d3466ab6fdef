// Before anything is read, the connection proves that it can't write.
import { z } from 'zod';
import { isOwnedDatabaseName } from '../copy-names.ts';
import type { AccessMode } from '../programs.ts';
import { numberOf, QUERY_IDS, type ReadStep, type SqlRow, textOf } from './task.ts';

const permissionCheckSchema = z.object({
  code: z.string(),
  label: z.string(),
  passed: z.boolean(),
  severity: z.enum(['INFO', 'WARNING', 'ERROR']),
  detail: z.string().nullable(),
});
type PermissionCheck = z.output<typeof permissionCheckSchema>;

export const connectionTestResultSchema = z.object({
  ok: z.boolean(),
  readOnly: z.boolean(),
  rejected: z.boolean(),
  message: z.string(),
  serverVersion: z.string().nullable(),
  edition: z.string().nullable(),
  database: z.string().nullable(),
  login: z.string().nullable(),
  checks: z.array(permissionCheckSchema),
  testedAt: z.string(),
  durationMs: z.number(),
});
export type ConnectionTestResult = z.output<typeof connectionTestResultSchema>;

type Evaluation = Pick<ConnectionTestResult, 'readOnly' | 'rejected' | 'message' | 'checks'>;

/**
 * HAS_PERMS_BY_NAME answers 1 or 0 for the current login, and NULL when the question itself isn't
 * valid.
 */
const mayOnDatabase = (right: string) => `HAS_PERMS_BY_NAME(QUOTENAME(DB_NAME()), 'DATABASE', '${right}')`;
/**
 * Refers to t, so it works only inside a query that reads sys.tables under that alias.
 */
const mayOnTable = (right: string) =>
  `HAS_PERMS_BY_NAME(QUOTENAME(SCHEMA_NAME(t.schema_id)) + '.' + QUOTENAME(t.name), 'OBJECT', '${right}') = 1`;
const WRITES = ['INSERT', 'UPDATE', 'DELETE', 'ALTER'];

/**
 * Each entry serves twice: its probe becomes a column of the permission query under the key, and
 * evaluateLogin looks up the same key in the row that comes back. A new entry therefore extends
 * both, and a single right found is enough to reject the login. The last probe finds rights
 * granted on single tables, which the database-wide probes don't show.
 */
const WRITE_INDICATORS: readonly (readonly [key: string, label: string, probe: string])[] = [
  ['isSysadmin', 'sysadmin sunucu rolü', "IS_SRVROLEMEMBER('sysadmin')"],
  ['isDbOwner', 'db_owner rolü', "IS_MEMBER('db_owner')"],
  ['isDataWriter', 'db_datawriter rolü', "IS_MEMBER('db_datawriter')"],
  ['isDdlAdmin', 'db_ddladmin rolü', "IS_MEMBER('db_ddladmin')"],
  ['canInsert', 'kayıt ekleme (INSERT)', mayOnDatabase('INSERT')],
  ['canUpdate', 'kayıt değiştirme (UPDATE)', mayOnDatabase('UPDATE')],
  ['canDelete', 'kayıt silme (DELETE)', mayOnDatabase('DELETE')],
  ['canAlter', 'yapıyı değiştirme (ALTER)', mayOnDatabase('ALTER')],
  [
    'canWriteTable',
    'tek tek tablolara yazma',
    `CASE WHEN EXISTS (SELECT 1 FROM sys.tables t WHERE ${WRITES.map(mayOnTable).join(' OR ')}) THEN 1 ELSE 0 END`,
  ],
];

/**
 * The aliases are the keys by which the evaluation reads the row, so both must change together.
 * The casts are there because SERVERPROPERTY and DATABASEPROPERTYEX return sql_variant rather than
 * plain text.
 */
const PROBE_FIELDS = [
  'DB_NAME() AS databaseName',
  "CAST(DATABASEPROPERTYEX(DB_NAME(), 'Updateability') AS nvarchar(30)) AS updateability",
  'SUSER_SNAME() AS loginName',
  "CAST(SERVERPROPERTY('ProductVersion') AS nvarchar(128)) AS productVersion",
  "CAST(SERVERPROPERTY('ProductLevel') AS nvarchar(128)) AS productLevel",
  "CAST(SERVERPROPERTY('Edition') AS nvarchar(128)) AS edition",
  "IS_MEMBER('db_datareader') AS isDataReader",
  "IS_MEMBER('db_denydatawriter') AS isDenyDataWriter",
  `${mayOnDatabase('EXECUTE')} AS canExecute`,
  ...WRITE_INDICATORS.map(([key, , probe]) => `${probe} AS ${key}`),
];

export const permissionStep: ReadStep = {
  id: QUERY_IDS.permissions,
  sql: `SELECT ${PROBE_FIELDS.join(', ')}`,
  maxRows: 1,
  label: 'Yetkiler denetleniyor',
};

export const READ_ONLY_REJECT_MESSAGE = 'Bu kullanıcı salt okunur değil; bağlantı kurulmadı.';

/** The program's own LocalDB lets its user do everything: there the copy itself must be read-only. */
export const evaluatePermissions = (row: SqlRow, localCopy: boolean): Evaluation =>
  localCopy ? evaluateCopy(row) : evaluateLogin(row);

/**
 * The given severity applies only when the check fails; a passed check is INFO.
 */
const check = (
  code: string,
  label: string,
  passed: boolean,
  otherwise: PermissionCheck['severity'],
  detail: string | null,
): PermissionCheck => ({ code, label, passed, severity: passed ? 'INFO' : otherwise, detail });

/**
 * The login's rights play no part here. Both conditions must hold: an owned name on a writable
 * database is rejected, and so is a read-only database that the program doesn't own.
 */
function evaluateCopy(row: SqlRow): Evaluation {
  const [name, state] = [textOf(row.databaseName), textOf(row.updateability)];
  const [owned, locked] = [isOwnedDatabaseName(name ?? ''), state?.toUpperCase() === 'READ_ONLY'];
  const readOnly = owned && locked;
  return {
    readOnly,
    rejected: !readOnly,
    message: readOnly
      ? 'Bağlantı Zevra’nın salt okunur yedek kopyasına kuruldu; programın verisine dokunulmaz.'
      : 'Yerel kopya salt okunur değil veya Zevra’nın oluşturduğu bir kopya değil; bağlantı kurulmadı.',
    checks: [
      check('kopya_onek', 'Veri tabanı Zevra’nın oluşturduğu kopya', owned, 'ERROR', name),
      check('kopya_salt_okunur', 'Kopya veri tabanı READ_ONLY durumda', locked, 'ERROR', state),
    ],
  };
}

/**
 * Only the write indicators decide. The reader roles and EXECUTE yield warnings at most, so a
 * login without db_datareader is still accepted.
 */
function evaluateLogin(row: SqlRow): Evaluation {
  // 1, "1" and true count as held; 0, NULL and a column missing from the row count as not held.
  const has = (key: string) => row[key] === true || numberOf(row[key]) === 1;
  // Unlike the write indicators, these roles are wanted, so having one passes the check.
  const role = (key: string, label: string, lacking: string) =>
    check(key, label, has(key), 'WARNING', has(key) ? 'Var' : `Yok — ${lacking}`);
  // With INSERT and UPDATE found, the message names both labels and readOnly is false.
  const rights = WRITE_INDICATORS.filter(([key]) => has(key)).map(([, label]) => label);
  return {
    readOnly: !rights.length,
    rejected: rights.length > 0,
    message: rights.length
      ? `${READ_ONLY_REJECT_MESSAGE} Görülen yetkiler: ${rights.join(', ')}.`
      : 'Bağlantı kuruldu; kullanıcı salt okunur (yazma yetkisi görülmedi).',
    checks: [
      ...WRITE_INDICATORS.map(([key, label]) =>
        check(key, `Yazma yetkisi yok: ${label}`, !has(key), 'ERROR', has(key) ? 'Var' : 'Yok'),
      ),
      role('isDataReader', 'db_datareader rolü (okuma izni)', 'tablo okuma izni ayrı verilmiş olabilir'),
      role(
        'isDenyDataWriter',
        'db_denydatawriter rolü (yazma açıkça yasak)',
        'okuyucu kullanıcı betiğiyle eklenmesi önerilir',
      ),
      check(
        'canExecute',
        'Saklı yordam çalıştırma (EXECUTE) izni yok',
        !has('canExecute'),
        'WARNING',
        has('canExecute')
          ? 'Var — Zevra saklı yordam çalıştırmaz; en az yetki ilkesi için kaldırılması önerilir'
          : 'Yok',
      ),
    ],
  };
}

/**
 * Without an answer nothing is proved, so a missing row rejects the connection just as a write
 * right does.
 */
const NO_PROBE: Evaluation = {
  readOnly: false,
  rejected: true,
  message: 'Sunucudan yetki bilgisi okunamadı; bağlantı kurulmadı.',
  checks: [],
};

export function testResultOf(
  row: SqlRow | undefined,
  { accessMode }: { accessMode: AccessMode },
  testedAt: string,
  durationMs: number,
): ConnectionTestResult {
  // Only the access mode 'yedek_yerel' is judged by the state of the copy; every other mode is
  // judged by the login's rights. Passing the wrong mode would thus apply the wrong proof.
  const evaluation = row ? evaluatePermissions(row, accessMode === 'yedek_yerel') : NO_PROBE;
  // ok is the same as readOnly: a connection that works but may write counts as failed. The
  // version parts "16.0.1000.6" and "RTM" become "16.0.1000.6 RTM"; a missing part is dropped, and
  // with both missing the result is null.
  return {
    ok: evaluation.readOnly,
    ...evaluation,
    serverVersion: [row?.productVersion, row?.productLevel].filter(textOf).join(' ') || null,
    edition: textOf(row?.edition),
    database: textOf(row?.databaseName),
    login: textOf(row?.loginName),
    testedAt,
    durationMs,
  };
}
