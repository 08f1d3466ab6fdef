import { z } from 'zod';
import { verdictSchema } from '../../belge/verdict.ts';
import type { Figure } from '../../money/figure.ts';
import { BOOK_TYPE_CODES } from '../../sirket/companies/book-types.ts';
import { type FigureDto, figureDtoSchema as figure, figuresToDto } from '../../wire/figure-dto.ts';
import { BOOK_SIDES } from './tables.ts';

const satirSchema = z.object({
  /** None in the year's row. */
  ay: z.int().min(1).max(12).nullable(),
  etiket: z.string(),
  gelirAdet: figure,
  gelirNet: figure,
  gelirKdv: figure,
  gelirToplam: figure,
  giderAdet: figure,
  giderNet: figure,
  giderKdv: figure,
  giderToplam: figure,
  netSonuc: figure,
  kdvFarki: figure,
});

const kontrolSchema = z.object({
  kod: z.string(),
  ad: z.string(),
  /** "yapilamadi": the tables lack the column that the check needs. */
  durum: z.enum(['gecti', 'bilgi', 'uyari', 'yapilamadi']),
  mesaj: z.string(),
});
export type GelirGiderKontrolu = z.output<typeof kontrolSchema>;

const group = { tur: z.enum(BOOK_SIDES), adet: figure, net: figure };

/** A year of an accounting program's income and expense book, as it is stored and sent to the window. */
export const gelirGiderOzetiSchema = z.object({
  yil: z.int(),
  /** Of its fiscal year, as "2025-07". Summaries from before it was noted are of a calendar year. */
  ilkAy: z.string().optional(),
  /** Summaries from before it was noted are of twelve months. */
  sonAy: z.string().optional(),
  /** "kismi": one of the two tables was read; "eksik": none, or the year has no record. */
  durum: z.enum(['hazir', 'kismi', 'eksik']),
  yillik: satirSchema,
  aylar: z.array(satirSchema).length(12),
  uyarilar: z.array(z.string()),
  mizan: z.object({ var: z.boolean(), mesaj: z.string(), yevmiyeSatiri: z.int().nullable() }),
  defter: z.object({
    kayitli: z.enum(BOOK_TYPE_CODES).nullable(),
    mesaj: z.string(),
    dogrulama: z.literal('dogrulanmali'),
  }),
  gelirTablosuVar: z.boolean(),
  giderTablosuVar: z.boolean(),
  stopaj: z.object({ gelir: figure, gider: figure }),
  oranlar: z.array(z.object({ ...group, oran: z.string().nullable(), kdv: figure })),
  kodlar: z.array(z.object({ ...group, kod: z.string().nullable() })),
  kontroller: z.array(kontrolSchema),
  sinirlar: z.array(z.string()),
  degerlendirme: verdictSchema,
});
export type GelirGiderOzetiDto = z.output<typeof gelirGiderOzetiSchema>;

type WithFigures<Dto> = Dto extends FigureDto ? Figure : { [Field in keyof Dto]: WithFigures<Dto[Field]> };

export type GelirGiderOzeti = WithFigures<GelirGiderOzetiDto>;
export type GelirGiderSatiri = GelirGiderOzeti['yillik'];

export const figurlariCevir = (ozet: GelirGiderOzeti): GelirGiderOzetiDto =>
  gelirGiderOzetiSchema.parse(figuresToDto(ozet));
