/*
 * Holds the sections of the customs file page, the rule for which of them is visible, and the
 * badge tone of a document state. The section type is derived from the list, so a new entry
 * extends it.
 */
import type { Tab } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { DocumentState } from '#shared/tesvik/istisna/gumruk/evaluation.ts';

/**
 * `as const` keeps the values literal for the type below, while `satisfies` demands at least one
 * tab.
 */
export const GUMRUK_BOLUMLERI = [
  { value: 'asamalar', label: 'Aşamalar' },
  { value: 'kalemler', label: 'Eşya / makine listesi' },
  { value: 'beyannameler', label: 'İthalat beyannameleri' },
  { value: 'olaylar', label: 'Kullanım ve olaylar' },
  { value: 'vergiler', label: 'Vergi kalemleri' },
  { value: 'belge', label: 'Belge ve onay rolleri' },
] as const satisfies readonly [Tab, ...Tab[]];
export type GumrukBolumu = (typeof GUMRUK_BOLUMLERI)[number]['value'];

/** On one page every section shows, step by step only the chosen one. */
export const gumrukBolumGorunur = (bolum: GumrukBolumu, secili: GumrukBolumu, tekSayfa: boolean): boolean =>
  tekSayfa || bolum === secili;

export const DOCUMENT_STATE_TONES: Readonly<Record<DocumentState, Tone>> = {
  gecerli: 'success',
  suresi_doldu: 'danger',
  belge_yok: 'warning',
  eksik_bilgi: 'warning',
  dogrulanmali: 'warning',
};
