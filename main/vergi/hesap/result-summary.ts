/*
 * Registers the summary of a calculator's report, in which the verdict is replaced by the
 * calculation's own result and the level is left empty. The generic summary is still built first
 * and supplies the rest.
 */
import { VERGI_ARAC_RAPOR_KODLARI, VERGI_ARAC_TANIMLARI, type VergiAraci } from '#shared/vergi/tools.ts';
import { belgedenOzet } from '../../rapor/assessment/document-summary.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';

/** A calculation opens with its result; it judges nobody. */
export function registerSonucOzeti(arac: VergiAraci): void {
  const kod = VERGI_ARAC_RAPOR_KODLARI[arac];
  const { ad, yol } = VERGI_ARAC_TANIMLARI[arac];
  registerOzetSaglayici(kod, async (input) => {
    const summary = await belgedenOzet(
      {
        kod,
        konu: ad,
        rota: `/uyum/hesap/${yol}`,
        dayanak: ['Kaydedilen girdiler ve kullanılan yasal parametre sürümleri'],
      },
      input,
    );
    // The first paragraph of the document is taken as the result; without one the generic verdict
    // stays.
    const result = input.document.sections.find(({ type }) => type === 'paragraph');
    return { ...summary, duzey: null, yargi: result?.type === 'paragraph' ? result.text : summary.yargi };
  });
}
