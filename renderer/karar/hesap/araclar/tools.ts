/*
 * Ties each kind of calculation to the configuration of its form, so that screens and tests can
 * look one up by kind. The Record type makes a kind without an entry, or an entry without a kind,
 * a type error.
 */
import type { HesapKind } from '#shared/karar/hesap/kinds.ts';
import type { HesapToolConfig } from '../form/config.ts';
import { iskonto, kredi, krediKarsilastirma, taksit } from './credit.ts';
import { degerleme, esdegerlik, seriler, yenileme } from './engineering.ts';
import { basitFaiz, bilesikFaiz, deger, efektifFaiz, yasalOran } from './interest.ts';
import { basabas, kur, reelGetiri, varlikGetiri } from './returns.ts';

export const HESAP_TOOLS: Readonly<Record<HesapKind, HesapToolConfig>> = {
  basit_faiz: basitFaiz,
  bilesik_faiz: bilesikFaiz,
  efektif_faiz: efektifFaiz,
  deger,
  kredi,
  kredi_karsilastirma: krediKarsilastirma,
  taksit,
  iskonto,
  basabas,
  reel_getiri: reelGetiri,
  varlik_getiri: varlikGetiri,
  kur,
  yasal_oran: yasalOran,
  ee_esdegerlik: esdegerlik,
  ee_seriler: seriler,
  ee_degerleme: degerleme,
  ee_yenileme: yenileme,
};
