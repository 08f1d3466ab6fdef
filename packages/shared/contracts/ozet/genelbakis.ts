/*
 * Defines the contracts of the main screen: its summary cards, the search over records and the
 * help booklet, and hiding or showing the onboarding card. Search answers in two separate parts,
 * records and help. The summary covers one company or all that the user can see, and a small
 * function turns its company input into an id or null.
 */
import { z } from 'zod';
import { overviewSummarySchema } from '../../ozet/overview/cards.ts';
import { SEARCH_KINDS } from '../../ozet/search/record-kinds.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, isoDateSchema } from '../fields.ts';

/**
 * One flat shape serves all record kinds. Fields that not every kind has are optional, so a reader
 * must expect direction or companyId to be absent.
 */
export const recordResultSchema = z.object({
  kind: z.enum(SEARCH_KINDS),
  id: z.string(),
  /** The text by which the record's list finds it. */
  reference: z.string(),
  /** Of a cheque. */
  direction: z.enum(['yazilan', 'alinan']).optional(),
  companyId: z.string().optional(),
  companyName: z.string().optional(),
  title: z.string(),
  subtitle: z.string().optional(),
  statusLabel: z.string().optional(),
});
export type RecordResult = z.output<typeof recordResultSchema>;

export const helpResultSchema = z.object({
  /** The section's id in the booklet. */
  id: z.string(),
  title: z.string(),
  path: z.string(),
  snippet: z.string(),
});
export type HelpResult = z.output<typeof helpResultSchema>;

/**
 * A booklet that can't be searched is still a valid answer: available and note tell of it and
 * results can be empty, so the records found in the same search aren't lost.
 */
export const helpSearchSchema = z.object({
  query: z.string(),
  available: z.boolean(),
  /** Why the booklet could not be searched. */
  note: z.string().nullable(),
  results: z.array(helpResultSchema),
});
export type HelpSearch = z.output<typeof helpSearchSchema>;

/**
 * The text may have up to 200 characters and no minimum is set, so an empty query reaches the
 * search.
 */
export const genelbakisAra = defineProcedure({
  name: 'genelbakis.ara',
  description:
    'Kullanıcının şirketlerindeki kayıtlarda ve kullanım kitapçığında arar. Hiçbir kaydı değiştirmez.',
  input: z.object({ q: z.string().max(200) }),
  output: z.object({ records: z.array(recordResultSchema), help: helpSearchSchema }),
  permission: 'read',
});

/** "all" and the empty text name no company. */
export const namedCompanyOf = ({ companyId }: { companyId?: string | undefined }): string | null =>
  companyId && companyId !== 'all' ? companyId : null;

/**
 * The input accepts an id, "all", an empty text or nothing. The function given as companyId maps
 * the last three to null and returns an id as it is, which keeps "all" from being handed on as the
 * id of a company.
 */
export const genelbakisOzet = defineProcedure({
  name: 'genelbakis.ozet',
  description:
    'Ana ekranın kartlarını bir şirket ya da görülebilen tüm şirketler için verir; kullanıcıya kapalı modülün kartı kilitli gelir. Hiçbir kaydı değiştirmez.',
  input: z.object({
    asOf: isoDateSchema.optional(),
    companyId: idSchema.or(z.literal(['all', ''])).optional(),
  }),
  output: overviewSummarySchema,
  permission: 'read',
  companyId: namedCompanyOf,
});

/**
 * Hiding and showing take no input and answer with the resulting state, so the contract's name
 * alone tells them apart. 'edit' is wider than the owner and manager named in the descriptions;
 * that limit has to be enforced where the calls are handled.
 */
const ofOnboarding = {
  input: z.object({}),
  output: z.object({ dismissed: z.boolean() }),
  permission: 'edit',
  audit: true,
  periodExempt: 'Başlangıç kartı bir görünüm ayarıdır; muhasebe tutarını değiştirmez.',
} as const;

export const genelbakisBaslangicGizle = defineProcedure({
  name: 'genelbakis.baslangicGizle',
  description: 'Başlangıç kartını herkes için gizler. Yalnız program sahibi ve yönetici yapabilir.',
  ...ofOnboarding,
});

export const genelbakisBaslangicGoster = defineProcedure({
  name: 'genelbakis.baslangicGoster',
  description: 'Gizlenmiş başlangıç kartını yeniden gösterir. Yalnız program sahibi ve yönetici yapabilir.',
  ...ofOnboarding,
});

export const genelbakisContracts = [
  genelbakisOzet,
  genelbakisAra,
  genelbakisBaslangicGizle,
  genelbakisBaslangicGoster,
] as const;
