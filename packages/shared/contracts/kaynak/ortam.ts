/*
 * Declares the contracts that find out where the accounting program's SQL Server is and whether
 * this computer can reach it. Some look at this computer alone: its instances, its network
 * settings and the program's configuration, from which its role as main machine or terminal is
 * read. Others send packets to the local network or to a named host, and need a higher permission.
 * The role can be saved with its evidence, and preparation scripts can be shown or exported, but
 * they are never run from here. The operations don't depend on a fixed order.
 */
import { z } from 'zod';
import { DIAGNOSIS_PLACES, PROGRAM_ROLES, ROLE_EVIDENCE_LIMITS } from '../../kaynak/ortam/roles.ts';
import { defineProcedure } from '../define.ts';
import { nullableText, optionalText, orNone } from '../fields.ts';

/**
 * The same guess about the owning program is used for local instances and for servers found on the
 * network, so both can be shown alike. Null means that nothing pointed to either program.
 */
const hint = z.enum(['zirve', 'gms']).nullable();
/**
 * Port 0 is refused, so an unknown port has to be null and can't be written as 0. The upper limit
 * of 65535 is the largest TCP port.
 */
const port = z.int().min(1).max(65_535);
/**
 * For what looks at this computer or builds text without changing a record. None of the operations
 * that spread it asks for an audit entry.
 */
const READS_ONLY = { permission: 'read', module: 'analiz' } as const;
/** What sends packets is for those who may set up a source. */
const REACHES_OUT = { permission: 'create', module: 'analiz' } as const;

/**
 * `browserRunning` keeps three states apart: running, stopped and, as null, not known. `platform`
 * lets a caller tell a computer without instances from one that isn't Windows, where there is no
 * registry to look in.
 */
const localInstanceScanSchema = z.object({
  platform: z.enum(['win32', 'diger']),
  instances: z.array(
    z.object({
      name: z.string(),
      server: z.string(),
      version: nullableText,
      product: nullableText,
      edition: nullableText,
      serviceName: z.string(),
      running: z.boolean(),
      serviceStatus: nullableText,
      hint,
    }),
  ),
  browserRunning: z.boolean().nullable(),
  localDb: z.object({ installed: z.boolean(), version: nullableText }).nullable(),
  note: z.string(),
  scannedAt: z.string(),
});
export type LocalInstanceScan = z.output<typeof localInstanceScanSchema>;
export type LocalSqlInstance = LocalInstanceScan['instances'][number];

/**
 * Read from the registry, so an instance whose service is stopped can be listed as well; `running`
 * tells the difference.
 */
export const kaynakOrnekler = defineProcedure({
  name: 'kaynak.ornekler',
  description:
    'Bu bilgisayardaki SQL Server örneklerini kayıt defterinden okur; sunucuya bağlanmaz. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: localInstanceScanSchema,
  ...READS_ONLY,
});

/** `passed` is none for what wasn't measured. */
const measured = { label: z.string(), passed: z.boolean().nullable(), detail: z.string(), fix: nullableText };

/**
 * The code names one of five points, and the rest comes from `measured`. Its `passed` must be
 * compared with false explicitly, as null would otherwise be shown as a failure.
 */
const environmentCheckSchema = z.object({
  code: z.enum(['tcp', 'port', 'browser', 'firewall', 'kimlik_modu']),
  ...measured,
});
export type EnvironmentCheck = z.output<typeof environmentCheckSchema>;

export const kaynakAgDenetimi = defineProcedure({
  name: 'kaynak.agDenetimi',
  description:
    'Bu bilgisayardaki bir SQL Server örneğinin ağ bağlantısına hazır olup olmadığını beş noktada denetler. Hiçbir ayarı değiştirmez.',
  input: z.object({ instance: z.string().max(300) }),
  output: z.array(environmentCheckSchema),
  ...READS_ONLY,
});

/**
 * `timedOut` and `note` belong to the reading of the result: an empty `servers` list doesn't prove
 * that the network has no server, because one that doesn't answer the search stays unseen.
 */
const networkScanSchema = z.object({
  servers: z.array(
    z.object({
      host: z.string(),
      /** None for the default instance. */
      instance: nullableText,
      version: nullableText,
      product: nullableText,
      port: port.nullable(),
      address: z.string(),
      hint,
    }),
  ),
  interfaces: z.array(z.string()),
  timedOut: z.boolean(),
  note: z.string(),
  scannedAt: z.string(),
});
export type NetworkScan = z.output<typeof networkScanSchema>;
export type DiscoveredServer = NetworkScan['servers'][number];

/**
 * The wait can be set from 100 to 10000 milliseconds, so 50 or 20000 is refused. Left out, it
 * stays undefined and the handler picks the time, as the schema sets no default.
 */
export const kaynakAgTara = defineProcedure({
  name: 'kaynak.agTara',
  description:
    'Yerel ağda SQL Server Browser’a yanıt veren sunucuları arar; hiçbirine bağlanmaz. Hiçbir kaydı değiştirmez.',
  input: z.object({ timeoutMs: z.int().min(100).max(10_000).optional() }),
  output: networkScanSchema,
  ...REACHES_OUT,
});

/**
 * The host is trimmed before its length is checked, so a name of spaces alone fails with the
 * message for an empty one. `allowExternal` defaults to false: reaching beyond the private network
 * has to be asked for.
 */
const diagnosisTargetSchema = z.object({
  host: z.string().trim().min(1, 'Sunucu adını yazın.').max(300),
  instance: optionalText(128),
  port: orNone(port),
  allowExternal: z.boolean().default(false),
});
export type DiagnosisTarget = z.output<typeof diagnosisTargetSchema>;

/**
 * Each step adds the place where the trouble lies to the shared `measured` fields, because a
 * failure may have to be solved on the main machine and not here. `address` and `resolvedPort` are
 * null when the path broke before they were known.
 */
const remoteDiagnosisSchema = z.object({
  host: z.string(),
  instance: nullableText,
  address: nullableText,
  resolvedPort: port.nullable(),
  steps: z.array(
    z.object({
      code: z.enum(['ad', 'browser', 'tcp', 'giris']),
      where: z.enum(DIAGNOSIS_PLACES),
      ...measured,
    }),
  ),
  suggestion: nullableText,
  summary: z.string(),
  checkedAt: z.string(),
});
export type RemoteDiagnosis = z.output<typeof remoteDiagnosisSchema>;
export type DiagnosisStep = RemoteDiagnosis['steps'][number];

export const kaynakUzakTani = defineProcedure({
  name: 'kaynak.uzakTani',
  description:
    'Ana makineye giden ağ yolunu (ad, SQL Server Browser, port) oturum açmadan ölçer. Hiçbir kaydı değiştirmez.',
  input: diagnosisTargetSchema,
  output: remoteDiagnosisSchema,
  ...REACHES_OUT,
});

/**
 * `evidence` falls back to an empty list if what was stored can't be parsed, so damaged evidence
 * doesn't cost the saved role itself. The other fields have no such fallback, and a wrong `role`
 * still fails.
 */
export const savedRoleSchema = z.object({
  role: z.enum(PROGRAM_ROLES),
  evidence: z.array(z.string()).catch([]),
  at: z.string(),
  userId: orNone(z.string()),
  version: z.int(),
});
export type SavedRole = z.output<typeof savedRoleSchema>;

/**
 * A plain object of fields and not a schema, so it can be spread into both client configurations.
 * `evidencePath` and `folder` are required: a configuration is reported just with the place it was
 * found in.
 */
const clientConfig = {
  folder: z.string(),
  host: nullableText,
  instance: nullableText,
  port: port.nullable(),
  evidencePath: z.string(),
};

const zirveClientConfigSchema = z.object({
  program: z.literal('zirve'),
  ...clientConfig,
  sqlMode: nullableText,
  isServer: z.boolean().nullable(),
  shareName: nullableText,
  sharePath: nullableText,
  backupPath: nullableText,
  year: z.int().nullable(),
  foundVia: z.string(),
});
export type ZirveClientConfig = z.output<typeof zirveClientConfigSchema>;

/**
 * `verified` has a single possible value, so a configuration of this kind can't be presented as
 * confirmed.
 */
const gmsClientConfigSchema = z.object({
  ...clientConfig,
  database: nullableText,
  verified: z.literal('dogrulanmali'),
  driveKind: z.enum(['yerel', 'ag', 'bilinmiyor']),
});
export type GmsClientConfig = z.output<typeof gmsClientConfigSchema>;

/**
 * What was detected and what the user confirmed are kept side by side: `role` comes from this
 * reading, `confirmed` is the saved one or null. They may differ, and the schema doesn't choose
 * between them. `zirve` and `gms` can both be filled, since one computer may hold both programs.
 */
const roleDetectionSchema = z.object({
  role: z.enum(PROGRAM_ROLES),
  evidence: z.array(z.string()),
  mainHost: nullableText,
  zirve: zirveClientConfigSchema.nullable(),
  gms: gmsClientConfigSchema.nullable(),
  checkedAt: z.string(),
  confirmed: savedRoleSchema.nullable(),
});
export type RoleDetection = z.output<typeof roleDetectionSchema>;

export const kaynakRolTespit = defineProcedure({
  name: 'kaynak.rolTespit',
  description:
    'Muhasebe programının ayar dosyasından bu bilgisayarın ana makine mi terminal mi olduğunu okur; parola okumaz. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: roleDetectionSchema,
  ...READS_ONLY,
});

/**
 * The evidence is limited here in line length and number of lines, before it is stored. The
 * version may be 0 but not negative. Only `role` is named for the audit entry, not the evidence.
 */
export const kaynakRolKaydet = defineProcedure({
  name: 'kaynak.rolKaydet',
  description: 'Bu bilgisayarın rolünü (ana makine ya da terminal) dayanaklarıyla kaydeder.',
  input: z.object({
    role: z.enum(PROGRAM_ROLES),
    evidence: z.array(z.string().max(ROLE_EVIDENCE_LIMITS.length)).max(ROLE_EVIDENCE_LIMITS.lines),
    version: z.int().min(0),
  }),
  output: savedRoleSchema,
  permission: 'create',
  module: 'analiz',
  audit: true,
  auditFields: ['role'],
  periodExempt: 'Bilgisayarın rolü muhasebe kaydını değiştirmez.',
});

/**
 * Showing and exporting take the same order, so the exported script can be asked for with exactly
 * the values that were shown. `databases` defaults to an empty list and holds at most 5000 names.
 */
const scriptOrderSchema = z.object({
  instance: optionalText(300),
  database: optionalText(128),
  databases: z.array(z.string().max(128)).max(5000).default([]),
  targetHost: optionalText(300),
});

/**
 * Gives both scripts as text with their suggested file names. As nothing is executed or sent,
 * reading permission is enough.
 */
export const kaynakBetikler = defineProcedure({
  name: 'kaynak.betikler',
  description:
    'Sunucuda bir yöneticinin çalıştıracağı hazırlık ve okuyucu kullanıcı betiklerini gösterir; çalıştırmaz. Hiçbir kaydı değiştirmez.',
  input: scriptOrderSchema,
  output: z.object({
    powershell: z.string(),
    sql: z.string(),
    notes: z.array(z.string()),
    fileNames: z.object({ powershell: z.string(), sql: z.string() }),
  }),
  ...READS_ONLY,
});

/**
 * Exporting adds which script and where to, and needs the export permission plus an audit entry,
 * since the text leaves the program. `fileName` is nullable because the clipboard has no file, and
 * neither does a cancelled dialog.
 */
export const kaynakBetikDisaAktar = defineProcedure({
  name: 'kaynak.betikDisaAktar',
  description:
    'Hazırlık ya da okuyucu kullanıcı betiğini panoya kopyalar veya dosyaya kaydeder; çalıştırmaz.',
  input: scriptOrderSchema.extend({ kind: z.enum(['powershell', 'sql']), target: z.enum(['pano', 'dosya']) }),
  output: z.object({ status: z.enum(['ok', 'iptal']), fileName: nullableText, message: nullableText }),
  permission: 'export',
  module: 'analiz',
  audit: true,
  auditFields: ['kind', 'target', 'instance', 'targetHost'],
  periodExempt: 'Betik muhasebe kaydını değiştirmez.',
});

export const ortamContracts = [
  kaynakOrnekler,
  kaynakAgDenetimi,
  kaynakAgTara,
  kaynakUzakTani,
  kaynakRolTespit,
  kaynakRolKaydet,
  kaynakBetikler,
  kaynakBetikDisaAktar,
] as const;
