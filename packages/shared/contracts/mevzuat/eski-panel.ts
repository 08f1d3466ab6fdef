/*
 * Declares the two steps for bringing in the folder of an older legislation panel. The preview
 * lets the user choose the folder, lists what was found in its files and hands out
 * onizlemeKimligi; the second call takes that id and writes the ready documents. The order is
 * fixed, since the import has no other way to say which folder is meant.
 */
import { z } from 'zod';
import { ESKI_PANEL_DURUMLARI } from '../../mevzuat/eski-panel/siniflama.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';

const count = z.int();

/**
 * Most fields may be null so that a file which could not be read as a document still has a row,
 * with durum and neden to explain it.
 */
const satirSchema = z.object({
  /** Relative to the chosen folder. */
  yol: z.string(),
  durum: z.enum(ESKI_PANEL_DURUMLARI),
  neden: nullableText,
  duzeltme: nullableText,
  tur: nullableText,
  turAdi: nullableText,
  numara: nullableText,
  ad: nullableText,
  maddeSayisi: count.nullable(),
  arsivTarihi: nullableText,
});
export type EskiPanelSatirDto = z.output<typeof satirSchema>;

/**
 * Counts files by outcome, except toplamMadde, which counts articles.
 */
const ozetSchema = z.object({
  toplamDosya: count,
  hazir: count,
  hatali: count,
  mukerrer: count,
  atlanan: count,
  toplamMadde: count,
});
export type EskiPanelOzeti = z.output<typeof ozetSchema>;

/**
 * Based on the read settings because it stores nothing, yet it asks for the "import" permission.
 * "vazgecildi" is a normal reply for a user who closes the folder choice.
 */
export const mevzuatEskiPanelOnizle = defineProcedure({
  ...MEVZUAT_READ,
  permission: 'import',
  name: 'mevzuat.eskiPanelOnizle',
  description: 'Eski mevzuat panelinin klasörünü seçtirip içindeki dosyaları inceler; hiçbir kayıt yazmaz.',
  input: z.object({}),
  output: z.object({
    durum: z.enum(['hazir', 'vazgecildi']),
    /** Without one there is nothing to import. */
    onizlemeKimligi: nullableText,
    klasor: nullableText,
    okunanKlasorler: z.array(z.string()),
    dosyalar: z.array(satirSchema),
    ozet: ozetSchema,
    ileti: z.string(),
  }),
});
export type EskiPanelOnizleme = z.output<typeof mevzuatEskiPanelOnizle.output>;

/**
 * The folder is read again, so these counts can differ from the preview if files changed in
 * between.
 */
export const mevzuatEskiPanelUygula = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'import',
  name: 'mevzuat.eskiPanelUygula',
  description: 'Önizlemesi yapılan eski panel klasörünü yeniden okuyup hazır belgeleri depoya yazar.',
  input: z.object({ onizlemeKimligi: idSchema }),
  output: z.object({
    ileti: z.string(),
    aktarilan: count,
    yeniBelge: count,
    yeniSurum: count,
    degismeyen: count,
    hatali: count,
    atlanan: count,
    toplamMadde: count,
  }),
});

export const mevzuatEskiPanelContracts = [mevzuatEskiPanelOnizle, mevzuatEskiPanelUygula] as const;
