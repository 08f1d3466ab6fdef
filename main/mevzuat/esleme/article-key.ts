/*
 * Turns the document and article that a user named into an article key. The number is checked and
 * cleaned first; one with a letter may then be settled by looking at the current version of the
 * stored document, so the same input can give another key once the store holds other articles.
 */
import { fieldError } from '#shared/errors/field-issues.ts';
import { NUMARALI_TURLER } from '#shared/mevzuat/atif/kinds.ts';
import type { EslemeMaddeTuru } from '#shared/mevzuat/esleme/adlar.ts';
import { anahtarOlustur, HARFLI_FIKRALAR, noTemizle } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import type { Db } from '../../db/connection.ts';
import { getMevzuatMaddeByAnahtar } from '../../db/stores/mevzuat/depo/articles.ts';
import { listMevzuatBelgeleriByNumara } from '../../db/stores/mevzuat/depo/documents.ts';
import { oncelikliBelgeler } from '../depo/citations.ts';

interface SecilenMadde {
  belgeTur: string;
  belgeNo: string;
  maddeTuru: EslemeMaddeTuru | null;
  maddeNo: string | null;
}

/** The key of the article that a user named; empty for the whole document. */
export function maddeAnahtariOf(db: Db, { belgeTur, belgeNo, maddeTuru, maddeNo }: SecilenMadde): string {
  if (!maddeTuru && !maddeNo) return '';
  if (!maddeTuru || !maddeNo)
    throw fieldError(
      'maddeNo',
      'Madde türü ve madde numarası birlikte verilmelidir; belge düzeyinde eşleme için ikisini de boş bırakın.',
    );
  // "32A" and "32-A" name 32/A, not article 32.
  const clean = noTemizle(maddeNo.replace(/^(\d+)[\s-]*(?=\p{L}$)/u, '$1/'));
  if (!clean) throw fieldError('maddeNo', 'Madde numarasını rakamla yazın (ör. 32 ya da 32/C).');
  const key = anahtarOlustur(maddeTuru, clean);
  const [digits = '', letter] = clean.split('/');
  const article = anahtarOlustur(maddeTuru, digits);
  // Without a letter both keys are equal. For an article listed in HARFLI_FIKRALAR the letter is
  // dropped without asking the store.
  if (!letter || HARFLI_FIKRALAR.has(article)) return article;
  // "13/d" names a clause where the law has no such article.
  const stored = oncelikliBelgeler(
    listMevzuatBelgeleriByNumara(db, belgeNo, NUMARALI_TURLER).filter(({ tur }) => tur === belgeTur),
  )[0]?.guncelSurumId;
  const has = (anahtar: string) => stored && getMevzuatMaddeByAnahtar(db, stored, anahtar);
  // “13/d” becomes article 13 only if 13 is stored and 13/d is not. If neither is stored, or the
  // document is missing, the letter stays in the key.
  return !has(key) && has(article) ? article : key;
}
