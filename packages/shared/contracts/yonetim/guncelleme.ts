/*
 * Declares what goes in and out of the operations that find, download and install a newer version
 * of the program, and of two more that track whether its news was shown. A user checks, downloads
 * and then installs, each step building on what the one before it found or fetched. Since a
 * download answers only when it has ended, its progress is read meanwhile through the status
 * contract.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';

/**
 * Only the version is certain. Whoever shows an offer must cope with null for the notes, the size
 * and the date.
 */
const offerSchema = z.object({
  version: z.string(),
  releaseNotes: z.string().nullable(),
  sizeBytes: z.number().nullable(),
  releaseDate: z.string().nullable(),
});
export type UpdateOffer = z.output<typeof offerSchema>;

/**
 * An offer passes through three states here: found (progress null, ready false), being downloaded
 * (progress set) and ready. The schema checks each field by itself, so keeping them consistent is
 * up to whoever fills the status.
 */
const updateStatusSchema = z.object({
  /** The installed version. */
  currentVersion: z.string(),
  /** false in a run that isn't an installed program. */
  supported: z.boolean(),
  /** The program looks for new versions by itself. */
  autoCheck: z.boolean(),
  lastCheckAt: z.string().nullable(),
  lastMessage: z.string().nullable(),
  /** The newer version that was found in this run. */
  offer: offerSchema.nullable(),
  /** While the offered version is being downloaded. */
  progress: z
    .object({ percent: z.number(), transferred: z.number(), total: z.number(), bytesPerSecond: z.number() })
    .nullable(),
  /** The offered version is downloaded and verified. */
  ready: z.boolean(),
});
export type UpdateStatus = z.output<typeof updateStatusSchema>;

/**
 * Shared by check and download. Being offline or failing is an ordinary answer with a status and a
 * message, so a caller has to look at status even when the call succeeds.
 */
const resultSchema = z.object({
  status: z.enum(['yeni_surum', 'guncel', 'indirildi', 'cevrimdisi', 'hata']),
  version: z.string().nullable(),
  message: z.string(),
});

/**
 * Each contract below with `audit: true` also gives this reason as its `periodExempt`.
 */
const NO_MONTH = 'Program güncellemesi muhasebe tutarını değiştirmez.';
/** The program on this computer is everybody's. */
const FOR_MANAGERS = { permission: 'edit', module: 'yonetim', audit: true, periodExempt: NO_MONTH } as const;

export const guncellemeStatus = defineProcedure({
  name: 'guncelleme.status',
  description:
    'Kurulu sürümü, son denetimin sonucunu ve varsa yeni sürümün indirme durumunu verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: updateStatusSchema,
  permission: 'read',
});

export const guncellemeCheck = defineProcedure({
  name: 'guncelleme.check',
  description: 'Yeni sürüm olup olmadığını şimdi denetler; hiçbir şey indirmez.',
  input: z.object({}),
  output: resultSchema,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The input is empty: a caller can't choose a version, only fetch the one already found.
 */
export const guncellemeDownload = defineProcedure({
  name: 'guncelleme.download',
  description:
    'Bulunan yeni sürümü indirir ve yayın imzasını doğrular. İndirme bitene kadar yanıt vermez; kurulum yapmaz.',
  input: z.object({}),
  output: resultSchema,
  ...FOR_MANAGERS,
});

/**
 * The answer can only be `ok: true`, so it doesn't tell whether a download was under way.
 */
export const guncellemeCancel = defineProcedure({
  name: 'guncelleme.cancel',
  description: 'Süren indirmeyi durdurur.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  ...FOR_MANAGERS,
});

export const guncellemeInstall = defineProcedure({
  name: 'guncelleme.install',
  description: 'İndirilmiş ve doğrulanmış sürümü kurmak için programı kapatıp yeniden başlatır.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  ...FOR_MANAGERS,
});

/**
 * Answers with the whole status, so the caller sees the new setting without a second request.
 */
export const guncellemeUpdateSettings = defineProcedure({
  name: 'guncelleme.updateSettings',
  description: 'Yeni sürümlerin her gün kendiliğinden denetlenmesini açar ya da kapatır.',
  input: z.object({ autoCheck: z.boolean() }),
  output: updateStatusSchema,
  ...FOR_MANAGERS,
  auditFields: ['autoCheck'],
});

export const surumWhatsNew = defineProcedure({
  name: 'surum.whatsNew',
  description: 'Kurulu sürümün yeniliklerinin gösterilip gösterilmeyeceğini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    show: z.boolean(),
    currentVersion: z.string(),
    lastSeenVersion: z.string().nullable(),
  }),
  permission: 'read',
});

/**
 * Takes no version, because the installed one is meant. It needs only 'read', though it counts for
 * all users.
 */
export const surumMarkSeen = defineProcedure({
  name: 'surum.markSeen',
  description: 'Kurulu sürümün yeniliklerini görülmüş sayar; bütün kullanıcılar için geçerlidir.',
  input: z.object({}),
  output: z.object({ ok: z.literal(true) }),
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

export const guncellemeContracts = [
  guncellemeStatus,
  guncellemeCheck,
  guncellemeDownload,
  guncellemeCancel,
  guncellemeInstall,
  guncellemeUpdateSettings,
  surumWhatsNew,
  surumMarkSeen,
] as const;
