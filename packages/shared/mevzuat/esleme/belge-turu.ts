import { foldChars } from '../../text/folding.ts';

/** A kind of legal text that is cited by its number. */
export type NumaraliTur = 'kanun' | 'khk' | 'cbk' | 'cb_karari';

/** What stands behind "… sayılı"; none for texts that aren't laws and for words that name no text. */
export function belgeTuruBul(words: string): NumaraliTur | null {
  const folded = foldChars(words);
  if (/cumhurbaskani karar|\bcb karar/.test(folded)) return 'cb_karari';
  if (folded.includes('kararname')) return folded.includes('cumhurbaskanligi') ? 'cbk' : 'khk';
  if (/\bkhk\b/.test(folded)) return 'khk';
  if (/bakanlar kurulu|\bbkk\b|yonetmelik|teblig|genelge/.test(folded)) return null;
  return /kanun|\b(?:kvk|gvk|vuk|kdvk|dvk|ttk)\b/.test(folded) ? 'kanun' : null;
}
