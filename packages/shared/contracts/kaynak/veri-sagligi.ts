/*
 * Declares the contract for a matrix of companies, their periods and the state of each kind of
 * data, and joins it with the document contracts in one tuple. The columns and cell states come
 * from shared constants, so a new column or state reaches this schema by itself.
 */
import { z } from 'zod';
import { HUCRE_DURUMLARI, VERI_SAGLIGI_SUTUNLARI } from '../../data/period-health.ts';
import { COMPANY_STATUSES, COMPANY_TYPE_CODES } from '../../sirket/companies/company-types.ts';
import { veriBelgeContracts } from '../belge/veri-belge.ts';
import { defineProcedure } from '../define.ts';

const hucreSchema = z.object({
  durum: z.enum(HUCRE_DURUMLARI),
  aciklama: z.string(),
  kunye: z.string().optional(),
});

/**
 * hucreler is a record keyed by an enum, which Zod checks in full: a period must hold a cell for
 * every column, and leaving one out fails the parse. Missing data is therefore told by a cell's
 * durum, not by an absent key.
 */
const sirketSagligiSchema = z.object({
  companyId: z.string(),
  code: z.string(),
  name: z.string(),
  taxNo: z.string().nullable(),
  companyType: z.enum(COMPANY_TYPE_CODES),
  status: z.enum(COMPANY_STATUSES),
  /** The newest period first. */
  donemler: z.array(
    z.object({
      periodId: z.string(),
      etiket: z.string(),
      hazir: z.boolean(),
      hucreler: z.record(z.enum(VERI_SAGLIGI_SUTUNLARI), hucreSchema),
    }),
  ),
  kaynaklar: z.array(
    z.object({ id: z.string(), ad: z.string(), program: z.string(), programAdi: z.string() }),
  ),
  /** When data last came from one of the sources. */
  sonAktarim: z.string().nullable(),
  ozet: z.string(),
  hazirDonem: z.int(),
  bayatHucre: z.int(),
  eksikHucre: z.int(),
});
export type SirketSagligi = z.output<typeof sirketSagligiSchema>;

/**
 * Without companyId the matrix isn't narrowed to one company; includeArchived parses to false when
 * left out.
 */
export const veriSagligiMatris = defineProcedure({
  name: 'veriSagligi.matris',
  description:
    'Şirketlerin her döneminde hangi verinin olduğunu, eksik ya da eski kaldığını söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: z.string().optional(), includeArchived: z.boolean().default(false) }),
  output: z.object({ sirketler: z.array(sirketSagligiSchema), olusturuldu: z.string() }),
  permission: 'read',
});

export const veriSagligiContracts = [veriSagligiMatris, ...veriBelgeContracts] as const;
