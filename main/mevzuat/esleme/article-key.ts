import { fieldError } from '#shared/errors/field-issues.ts';
import type { EslemeMaddeTuru } from '#shared/mevzuat/esleme/adlar.ts';
import { anahtarOlustur, noTemizle } from '#shared/mevzuat/kayit/madde-anahtari.ts';

/** The key of the article that a user named; empty for the whole document. */
export function maddeAnahtariOf(tur: EslemeMaddeTuru | null, no: string | null): string {
  if (!tur && !no) return '';
  if (!tur || !no)
    throw fieldError(
      'maddeNo',
      'Madde türü ve madde numarası birlikte verilmelidir; belge düzeyinde eşleme için ikisini de boş bırakın.',
    );
  const clean = noTemizle(no);
  if (!clean) throw fieldError('maddeNo', 'Madde numarasını rakamla yazın (ör. 32 ya da 32/C).');
  return anahtarOlustur(tur, clean);
}
