/*
 * Declares the status of the helper tools needed for working with backup copies, the opening of
 * LocalDB's download page, and the installation of a tool that is missing. The status answer
 * carries the download entries, and isPinned tells whether an entry has an address, a size and a
 * digest; an empty text or a size of 0 makes it false. Status and page opening need the 'read'
 * permission, while an install needs 'import' and is audited.
 */
import { z } from 'zod';
import { jobIdSchema } from '../analiz/analiz-is.ts';
import { defineProcedure } from '../define.ts';
import { nullableText } from '../fields.ts';

/**
 * The install input takes this as a literal, so "kur" or an empty text fails before any download
 * starts.
 */
export const TOOL_INSTALL_CONFIRM = 'KUR';

const toolSchema = z.enum(['sqlcmd', 'localdb']);
export type InstallableTool = z.output<typeof toolSchema>;

/** Address, size and digest are empty in a build whose maker named none. */
const toolDownloadSchema = z.object({
  tool: toolSchema,
  title: z.string(),
  version: z.string(),
  url: z.string(),
  bytes: z.int(),
  sha256: z.string(),
  sha256Note: z.string(),
  license: z.string(),
  licenseUrl: nullableText,
});
export type ToolDownload = z.output<typeof toolDownloadSchema>;

/** Nothing is downloaded that can't be checked. */
export const isPinned = ({ url, bytes, sha256 }: ToolDownload): boolean => Boolean(url && bytes && sha256);

/**
 * sha256Verified accepts nothing but null, so this status makes no statement about the digest of
 * the sqlcmd it found. The origin is nullable, as the tool may not be there at all.
 */
const toolStatusSchema = z.object({
  localdb: z.object({
    installed: z.boolean(),
    version: nullableText,
    instanceName: z.string(),
    instanceReady: z.boolean(),
    note: z.string(),
    downloadPage: z.string(),
  }),
  sqlcmd: z.object({
    found: z.boolean(),
    version: nullableText,
    origin: z.enum(['ortam', 'paket', 'indirilen', 'path']).nullable(),
    expectedVersion: z.string(),
    sha256Verified: z.null(),
    note: z.string(),
  }),
  sevenZip: z.object({ found: z.boolean() }),
  downloads: z.array(toolDownloadSchema),
  steps: z.array(z.string()),
});
export type ToolStatus = z.output<typeof toolStatusSchema>;

export const kaynakAraclar = defineProcedure({
  name: 'kaynak.araclar',
  description:
    'Yedek kopyaları için gereken LocalDB, go-sqlcmd ve 7-Zip’in bu bilgisayardaki durumunu verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: toolStatusSchema,
  permission: 'read',
});

export const kaynakAracSayfasiAc = defineProcedure({
  name: 'kaynak.aracSayfasiAc',
  description: 'Microsoft’un LocalDB indirme sayfasını tarayıcıda açar. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  permission: 'read',
});

/**
 * The licence flag defaults to false, so consent has to be sent explicitly. Here ok is a plain
 * boolean, so a refused or failed install can come back as an answer with a message; a caller must
 * read it and not take a reply for success.
 */
export const kaynakAracKur = defineProcedure({
  name: 'kaynak.aracKur',
  description:
    'Eksik aracı indirir, boyutunu, özetini ve imzasını doğrulayıp kurar. Yalnız sahip ve yönetici kurabilir; LocalDB lisans onayı ister.',
  input: z.object({
    tool: toolSchema,
    confirm: z.literal(TOOL_INSTALL_CONFIRM),
    lisansKabul: z.boolean().default(false),
    jobId: jobIdSchema,
  }),
  output: z.object({ ok: z.boolean(), message: z.string(), sha256: nullableText, sayfaOner: z.boolean() }),
  permission: 'import',
  module: 'analiz',
  audit: true,
  auditFields: ['tool', 'lisansKabul'],
  periodExempt: 'Araç kurulumu muhasebe kaydını değiştirmez.',
});

export const araclarContracts = [kaynakAraclar, kaynakAracSayfasiAc, kaynakAracKur] as const;
