/** What a verb of change does: text is amended, added, repealed, taken out, renumbered, or else written or set anew. */
export type FiilTuru = 'degistirme' | 'ekleme' | 'kaldirma' | 'cikarma' | 'teselsul' | 'yeniden';

/** Folded; its first group is the verb. */
export const FIIL_DESENI =
  /\b(degistirilmis|eklenmis|kaldirilmis|ilga edilmis|cikar(?:il|til)mis|teselsul ettirilmis|yeniden (?:duzenlenmis|belirlenmis|tespit edilmis)|(?:indir|artir|yukselt|uzat)ilmis)(?:tir)?\b/;

export function fiilTuru(verb: string): FiilTuru {
  if (verb.startsWith('degistir')) return 'degistirme';
  if (verb.startsWith('eklen')) return 'ekleme';
  if (/^(?:kaldir|ilga)/.test(verb)) return 'kaldirma';
  if (/^cikar[it]/.test(verb)) return 'cikarma';
  return verb.startsWith('teselsul') ? 'teselsul' : 'yeniden';
}
