/*
 * Measures how much cash a company holds, once against total assets and once against cash plus
 * banks. Both rules take the debit lines of account 100 as the accounts to flag, but compute their
 * ratio from the net of the whole main account, so either each of those lines is hit or none is.
 * The denominator is checked before any division, and a ratio below the threshold ends the
 * evaluation with an empty result. The first rule also works out the amount above its threshold
 * and passes it to adatSuggestion, which turns it into a yearly interest figure.
 */
import { ownMethod } from '#shared/denetim/hesap-risk/scoring.ts';
import { Decimal, toMoney } from '#shared/money/decimal.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import type { ScanContext } from '../context.ts';
import {
  applied,
  balanceOf,
  codesOf,
  debitOf,
  GENERAL,
  type HesapRiskRule,
  hit,
  LINKS,
  label,
  linesOf,
  notComputable,
  PARAMETER_SCREEN,
  type RuleHit,
  ratioOf,
  step,
  sumNet,
} from '../rule.ts';

/** What the amount would bear in a full year. */
export function adatSuggestion(
  { params: { tcmbAvans }, companyType }: ScanContext,
  amount: Decimal,
  subject: string,
): { text: string; evidence: RuleHit['evidence'] } {
  // Asked before the rate is looked at: where the capital rule does not apply to this type of
  // company, its explanation replaces the calculation, and a missing rate is of no interest.
  const outside = outsideCapitalRule('ORTAK_ADATI', companyType);
  if (outside) return { text: outside, evidence: {} };
  // Without the rate the finding itself still stands, so the gap is told in the suggestion and the
  // rule does not fail.
  if (!tcmbAvans)
    return {
      text: `TCMB avans faiz oranı parametresi tanımlı olmadığı için adat tutarı hesaplanamadı; ${PARAMETER_SCREEN} ekranından tanımlayın.`,
      evidence: {},
    };
  // Formatted once and used both in the evidence and in the sentence below, so the two show the
  // same figures. The rate is a fraction for a full year: 100,000 at a rate of 0.4 gives 40,000.
  const evidence = {
    faizOrani: formatPercent(tcmbAvans.value, 2),
    faizTarihi: formatDate(tcmbAvans.validFrom),
    adatTabani: formatTRY(amount),
    adat: formatTRY(toMoney(amount.times(tcmbAvans.value))),
  };
  return {
    text: `Yürürlükteki TCMB avans faiz oranı (${evidence.faizOrani}, ${evidence.faizTarihi} tarihinden itibaren) ile ${subject} (${evidence.adatTabani}) yıl boyunca bu düzeyde kalırsa yıllık adat karşılığı yaklaşık ${evidence.adat} olur; adat faizi KDV'li faturayla yansıtılmalıdır.`,
    evidence,
  };
}

/**
 * Shares of total assets. Reaching dikkat makes the hit; reaching yuksek only adds a clause and an
 * evidence entry, and the severity stays the same.
 */
const HESAPRISK_KASA_ESIGI = ownMethod({ dikkat: '0.1', yuksek: '0.15' });
const HESAPRISK_KASA_BANKA_ESIGI = ownMethod({ dikkat: '0.5' });

export const KASA_SISKINLIGI: HesapRiskRule = {
  code: 'KASA_SISKINLIGI',
  measures: 'sirket',
  name: 'Kasa şişkinliği',
  severity: 'YUKSEK',
  appliesTo: '100 Kasa (borç bakiyeli satırlar)',
  description:
    'Kasanın aktif toplamına oranını denetler. İşin gerektirdiğinden yüksek kasa, paranın ortaklarca kullanıldığı ve adat faizi gerektiği şeklinde yorumlanır.',
  basis: 'KVK md. 13 (transfer fiyatlandırması yoluyla örtülü kazanç dağıtımı); THP 100 hesap açıklaması.',
  thresholdText: `Kasa / aktif toplamı ≥ ${formatPercent(HESAPRISK_KASA_ESIGI.value.dikkat)}.`,
  ...GENERAL,
  treatment: [
    step('Kasayı sayın ve sonucu tutanakla kayıtlı bakiyeyle karşılaştırın.', 'muhasebe'),
    step('İhtiyaç fazlası nakdi bankaya yatırın.', 'finans'),
    step('Fiilen bulunmayan tutar için adat faizini hesaplayıp fatura edin.', 'musavir'),
  ],
  documents: ['Kasa sayım tutanağı', 'Günlük kasa dökümü', 'Adat tablosu'],
  related: [LINKS.journal],
  scope: debitOf('100'),
  evaluate(context, lines) {
    const { aktif } = context.totals;
    const { dikkat, yuksek } = HESAPRISK_KASA_ESIGI.value;
    // Guards the division below, and a negative total would turn the sign of the ratio.
    if (!aktif.gt(0))
      return notComputable('Aktif toplamı sıfır veya negatif olduğu için kasa / aktif oranı hesaplanamadı.');
    // These are all lines of account 100, also those with a credit balance, which scope keeps out
    // of lines. Tills of 300 and -50 therefore count as 250 of cash, while only the first is hit.
    const tills = linesOf(context, ['100']);
    const cash = sumNet(tills);
    const ratio = ratioOf(cash, aktif);
    if (ratio.lt(dikkat)) return applied();
    // Holds false or the formatted threshold, so it serves both as the condition and as the text
    // to show.
    const high = ratio.gte(yuksek) && formatPercent(yuksek);
    // With cash of 200,000 and assets of 1,000,000 the ratio is 0.2 and the excess is 200,000 -
    // 100,000 = 100,000. The ratio was rounded before the comparison, so cash a little under the
    // threshold can get this far; the floor of zero keeps the excess from going negative then.
    const excess = toMoney(Decimal.max(cash.minus(aktif.times(dikkat)), 0));
    // Interest is worked out on the excess alone, not on the whole cash balance.
    const adat = adatSuggestion(context, excess, 'eşiği aşan kasa tutarı');
    const shown = {
      kasa: formatTRY(cash),
      aktif: formatTRY(aktif),
      oran: formatPercent(ratio),
      esik: formatPercent(dikkat),
    };
    // Built once outside the map, so that the hits share one list of suggestions and one list of
    // codes.
    const options = {
      suggestions: [
        `Kasa bakiyesini genel dikkat eşiğinin (${shown.esik}) altına indirmek için yaklaşık ${formatTRY(excess)} tutarın bankaya yatırılması veya fiilen bulunmuyorsa ortaklar cari hesabına aktarılması gerekir.`,
        adat.text,
      ],
      evidenceCodes: codesOf(tills),
    };
    // The company's ratio is repeated in each hit, and the line's own balance is added as its part
    // of the total.
    return applied(
      lines.map((line) =>
        hit(
          line,
          'YUKSEK',
          `Kasa (100) bakiyesi ${shown.kasa}; aktif toplamına (${shown.aktif}) oranı ${shown.oran} ve genel dikkat eşiği (${shown.esik}) aşılmış${high ? `; yüksek risk eşiği (${high}) de geçilmiş` : ''}. ${label(line)} satırı ${balanceOf(line)} ile bu toplama katkı veriyor.`,
          {
            ...shown,
            ...(high && { yuksekEsik: high }),
            satir: balanceOf(line),
            kapsam: '100',
            fazla: formatTRY(excess),
            ...adat.evidence,
          },
          options,
        ),
      ),
    );
  },
};

export const KASA_BANKA_TERCIHI: HesapRiskRule = {
  code: 'KASA_BANKA_TERCIHI',
  measures: 'sirket',
  name: 'Banka yerine nakit işlem tercihi',
  severity: 'ORTA',
  appliesTo: '100 Kasa (borç bakiyeli satırlar; payda 100 + 102)',
  description:
    'Kasanın kasa ve bankalar toplamındaki payını denetler. Ağırlıkla nakit yürüyen işlemler tevsik zorunluluğu yönünden sorgulanır.',
  basis: 'VUK mükerrer md. 257 (tahsilat ve ödemelerin tevsiki).',
  thresholdText: `Kasa / (kasa + bankalar) ≥ ${formatPercent(HESAPRISK_KASA_BANKA_ESIGI.value.dikkat)}.`,
  ...GENERAL,
  treatment: [
    step('Tevsik sınırını aşan nakit tahsilat ve ödemeleri listeleyin.', 'muhasebe'),
    step('Tahsilat ve ödemeleri banka üzerinden yürütecek kuralı belirleyin.', 'yonetim'),
  ],
  documents: ['Kasa defteri', 'Banka ekstreleri'],
  related: [LINKS.journal],
  scope: debitOf('100'),
  evaluate(context, lines) {
    const { dikkat } = HESAPRISK_KASA_BANKA_ESIGI.value;
    // Both sides are nets of the whole main account, so an overdrawn bank line lowers the
    // denominator. Cash of 60,000 beside banks of 40,000 gives 60,000 / 100,000 = 0.6, which is
    // over the threshold of 0.5.
    const [cash, banks] = [sumNet(linesOf(context, ['100'])), sumNet(linesOf(context, ['102']))];
    const liquid = cash.plus(banks);
    // Overdrawn banks can cancel out the cash, which would leave a zero or negative divisor.
    if (!liquid.gt(0))
      return notComputable(
        'Kasa ve banka bakiyeleri toplamı sıfır veya negatif olduğu için oran hesaplanamadı.',
      );
    const ratio = ratioOf(cash, liquid);
    if (ratio.lt(dikkat)) return applied();
    const shown = {
      kasa: formatTRY(cash),
      banka: formatTRY(banks),
      hazirDeger: formatTRY(liquid),
      oran: formatPercent(ratio),
      esik: formatPercent(dikkat),
    };
    // Says nothing of a single line, so one text serves for all hits, unlike in the rule above.
    const diagnosis = `Hazır değerlerin (kasa ${shown.kasa} + bankalar ${shown.banka} = ${shown.hazirDeger}) içinde kasanın payı ${shown.oran} ve genel dikkat eşiği (${shown.esik}) aşılmış; işlemlerin ağırlıkla nakit yürüdüğü görünümü var.`;
    // The bank accounts are listed as well, since they make up the rest of the denominator, though
    // they are never hit themselves.
    const evidenceCodes = codesOf(linesOf(context, ['100', '102']));
    return applied(lines.map((line) => hit(line, 'ORTA', diagnosis, shown, { evidenceCodes })));
  },
};
