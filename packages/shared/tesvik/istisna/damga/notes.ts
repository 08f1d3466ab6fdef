/*
 * Turns the outcome of one saved stamp duty evaluation into sentences for its reader, prefixed
 * with the item's title and pushed onto the lists of the notes object. That object is changed in
 * place and returned, so several evaluations can be gathered into one set by passing it along.
 */
import type { ResultStatus } from '../kdv/result.ts';
import { type ExemptionNotes, emptyNotes } from '../notes.ts';
import type { DamgaVerdict } from './result.ts';

interface NotedItem {
  status: 'aktif' | 'arsiv';
  title: string;
  basisVerdict: DamgaVerdict;
  resultStatus: ResultStatus;
  feeMinor: number | null;
}

/** Adds what a saved evaluation asks of its reader. */
export function damgaNotes(
  item: NotedItem,
  notes: ExemptionNotes = emptyNotes(),
  /** Why the item's project carried no exemption on the paper's day. */
  outsideProject: string | null = null,
): ExemptionNotes {
  if (item.status !== 'aktif') return notes;
  const say = (list: keyof ExemptionNotes, sentence: string) =>
    notes[list].push(`${item.title}: ${sentence}`);
  if (item.basisVerdict === 'dogrulanmali') {
    say('attention', 'istisna dayanağı ya da kanıtı doğrulanmadı; vergi tam hesaplandı.');
    say('next', 'istisna kanıtını (belge, yazı, kabul kaydı) tamamlayıp değerlendirmeyi yenileyin.');
  }
  // The verdict stays confirmed here; the project's reason only adds a doubt to it.
  if (item.basisVerdict === 'dogrulandi' && outsideProject)
    say('attention', `istisna uygulandı, ama ${outsideProject}`);
  if (item.resultStatus === 'eksik')
    say('attention', 'damga vergisi hesaplanamadı (eksik parametre, kur ya da bedel).');
  // A fee of 0 counts as entered.
  if (item.feeMinor === null)
    say('next', 'harç tutarı girilmedi; harç damga vergisinden ayrı değerlendirilir.');
  return notes;
}
