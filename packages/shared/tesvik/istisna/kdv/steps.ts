/*
 * Explains the components in sentences appended to the shared steps, in the order given. The tests
 * run from the missing price through the exempt component, which has no rate code, to VAT that
 * couldn't be calculated.
 */
import { formatTRY as tl } from '../../../text/display.ts';
import { yuzdeMetni } from '../../../vergi/hesap/texts.ts';
import type { WizardContext } from './calculation.ts';
import type { ComponentResult } from './result.ts';

/** One step for each component: what was exempt, and how the VAT of the rest came about. */
export function explainComponents(
  { reader, steps }: WizardContext,
  date: string,
  components: readonly ComponentResult[],
): void {
  for (const { label, treatment, amount, vat, rateCode } of components) {
    if (!amount.value) steps.push(`${label}: bedel girilmedi; hesaba katılmadı.`);
    else if (!rateCode) steps.push(`${label}: ${tl(amount.value)} istisna; KDV hesaplanmadı.`);
    else if (!vat.value) steps.push(`${label}: ${vat.note}`);
    else {
      // At this point price, rate code and VAT are all present: 1,000 at 0.2 reads as 200.
      const formula = `${tl(amount.value)} × ${yuzdeMetni(reader.decimal(rateCode, date))} = ${tl(vat.value)}`;
      const open = treatment === 'dogrulanmali';
      steps.push(
        open
          ? `${label}: istisna doğrulanmazsa ${formula} KDV doğar.`
          : `${label}: ${formula} KDV hesaplandı.`,
      );
    }
  }
}
