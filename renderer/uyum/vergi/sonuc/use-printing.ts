import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import type { TaxCalculation } from '#shared/contracts/vergi/vergi-hesap.ts';
import { VERGI_ARAC_RAPOR_KODLARI, type VergiAraci } from '#shared/vergi/tools.ts';

type Saved = Pick<TaxCalculation, 'id' | 'title'>;

/** The two ways to take a saved calculation away. */
export function usePrinting() {
  const { ac, pencere } = useRaporPenceresi();
  return {
    pencere,
    pdf: ({ id, title }: Saved) =>
      ac({ baslik: title, kaynak: { tur: 'ozel', kaynak: 'vergiHesap', girdi: { id } } }),
    office: ({ id, title }: Saved, arac: VergiAraci) =>
      ac({
        baslik: title,
        kaynak: { tur: 'rapor', code: VERGI_ARAC_RAPOR_KODLARI[arac], params: { kayit: id } },
        formats: ['xlsx', 'docx'],
        modul: 'rapor',
      }),
  };
}
