/*
 * Assembles the result that an evaluator returns. finish sums the judged components, draws the
 * verdict from their counts and the headline from verdict and sums, then adds the VAT flow and
 * what the context has collected. It has to come after the evaluator's last parameter look-up,
 * because the reader's summary is taken here.
 */
import { formatTRY as tl } from '../../../text/display.ts';
import { type Totals, totals, type VatFlow, type WizardContext } from './calculation.ts';
import type { KdvWizardResult, ResultStatus, Verdict } from './result.ts';
import { CATALOGUE_BASIS, filingOf, KDV_WIZARD_BASIS } from './vocabulary.ts';

/** Components that were all judged alike give that verdict; an exemption beside anything else is partial. */
export function verdictOf({ istisna, vergili, dogrulanmali }: Totals['counts']): Verdict {
  if (istisna) return vergili || dogrulanmali ? 'kismen' : 'kapsam_ici';
  // Without any components the counts are all zero and the verdict is 'dogrulanmali', not
  // 'kapsam_disi'. Two taxable components beside an open one give the same.
  return vergili && !dogrulanmali ? 'kapsam_disi' : 'dogrulanmali';
}

export function headlineOf(
  verdict: Verdict,
  { exemptBase, calculatedVat }: Pick<KdvWizardResult, 'exemptBase' | 'calculatedVat'>,
): string {
  // A known zero is printed as an amount; the other wording is for a sum that is unknown.
  const exempt = exemptBase.value
    ? `${tl(exemptBase.value)} istisna kapsamında`
    : 'istisna bedeli hesaplanamadı';
  const vat = calculatedVat.value
    ? `hesaplanacak KDV ${tl(calculatedVat.value)}`
    : 'hesaplanacak KDV belli değil';
  switch (verdict) {
    case 'kapsam_ici':
      return `İşlemin tamamı istisna: ${exempt}, ${vat}.`;
    case 'kismen':
      return `İşlemin bir kısmı istisna: ${exempt}, ${vat}.`;
    case 'kapsam_disi':
      return `İşlem istisna kapsamında değil: ${vat}.`;
    case 'dogrulanmali':
      return `İstisna doğrulanmadı ve uygulanmadı: ${vat}; açık koşulları belgesiyle kapatın.`;
  }
}

type Assembled = Omit<KdvWizardResult, 'status'>;

export function statusOf({
  exemptBase,
  calculatedVat,
  missingParameters,
  verdict,
}: Pick<Assembled, 'exemptBase' | 'calculatedVat' | 'missingParameters' | 'verdict'>): ResultStatus {
  if (!exemptBase.value && !calculatedVat.value) return 'eksik';
  // Known sums alone don't make a result final: a missing parameter or an open verdict keeps it at
  // 'kismi'. An exempt base of 1,000 with a calculated VAT of 0, nothing missing and nothing open
  // is 'kesin'.
  if (missingParameters.length || !exemptBase.value || !calculatedVat.value) return 'kismi';
  return verdict === 'dogrulanmali' ? 'kismi' : 'kesin';
}

/** What an evaluator has found out by itself. */
export interface ResultBase
  extends Pick<
    KdvWizardResult,
    'wizard' | 'perspective' | 'date' | 'checks' | 'components' | 'refundNote' | 'watch' | 'refundModule'
  > {
  flow: VatFlow;
  refundEvaluation: KdvWizardResult['refundEvaluationVat'];
  documents: readonly string[];
}

export function finish(
  { reader, steps, warnings, unverified: unverifiedItems }: WizardContext,
  { flow, refundEvaluation, documents, ...base }: ResultBase,
): KdvWizardResult {
  const { counts, ...sums } = totals(base.components);
  const verdict = verdictOf(counts);
  const result: Assembled = {
    ...base,
    ...sums,
    verdict,
    headline: headlineOf(verdict, sums),
    loadedVat: flow.loaded,
    deductibleVat: flow.deductible,
    carryForwardVat: flow.carryForward,
    refundEvaluationVat: refundEvaluation,
    filing: filingOf(base.wizard),
    documents: [...documents],
    basis: [...KDV_WIZARD_BASIS[base.wizard], CATALOGUE_BASIS],
    steps,
    warnings,
    unverifiedItems,
    ...reader.summary(),
  };
  // Worked out last, since statusOf needs the missingParameters that the reader's summary has just
  // brought in.
  return { ...result, status: statusOf(result) };
}
