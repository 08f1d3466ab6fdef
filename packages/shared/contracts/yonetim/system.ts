/*
 * Declares the contracts that report the program's version, folders, audit chain and jobs, and one
 * that copies a path. The status contract gathers the schemas above it into one answer, and the
 * list of paths also decides what may be copied.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';

/** Where the program keeps its data. */
const systemPaths = z.object({
  dataDir: z.string(),
  dbPath: z.string(),
  filesDir: z.string(),
  backupDir: z.string(),
  logDir: z.string(),
  windowDir: z.string(),
});
/**
 * Follows the schema: a path added there becomes a valid name here and a valid `target` of
 * system.copyPath.
 */
export type SystemPath = keyof z.infer<typeof systemPaths>;

/** What the latest check of the audit chain left behind. */
export const auditChainStatus = z.object({
  status: z.enum(['ilk', 'tamam', 'okunamadi', 'korumasiz', 'uyusmazlik']),
  message: z.string(),
  checkedAt: z.string(),
  pinnedCount: z.int().nullable(),
  pinnedAt: z.string().nullable(),
});

/**
 * Used by isler.ts too, so a change alters both answers. `lastResult` is never null, unlike the
 * time and the message: besides the four ways a run can end it has 'calismadi'.
 */
export const scheduledJob = z.object({
  id: z.string(),
  title: z.string(),
  intervalMinutes: z.number(),
  lastRunAt: z.string().nullable(),
  lastResult: z.enum(['basarili', 'kismen', 'hata', 'atlandi', 'calismadi']),
  lastMessage: z.string().nullable(),
});
export type ScheduledJob = z.infer<typeof scheduledJob>;

export const systemPing = defineProcedure({
  name: 'system.ping',
  description: 'Programın çalıştığını ve sürümünü bildirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ version: z.string() }),
  permission: 'read',
});

export const systemStatus = defineProcedure({
  name: 'system.status',
  description:
    'Programın sürümünü, klasörlerini, denetim izi zincirinin durumunu ve zamanlanmış işleri verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    version: z.string(),
    startedAt: z.string(),
    paths: systemPaths,
    /** null for a chain that was never checked. */
    auditChain: auditChainStatus.nullable(),
    jobs: z.array(scheduledJob),
  }),
  permission: 'read',
  module: 'yonetim',
});
export type SystemStatus = z.infer<(typeof systemStatus)['output']>;

/**
 * The caller sends the name of a path, such as 'logDir', and not the path itself; text outside the
 * six keys is refused by the schema.
 */
export const systemCopyPath = defineProcedure({
  name: 'system.copyPath',
  description: 'Programın bir klasörünün ya da dosyasının yolunu panoya kopyalar. Hiçbir kaydı değiştirmez.',
  input: z.object({ target: systemPaths.keyof() }),
  output: z.object({ ok: z.literal(true) }),
  permission: 'read',
  module: 'yonetim',
});

export const systemContracts = [systemPing, systemStatus, systemCopyPath] as const;
