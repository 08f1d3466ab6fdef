// The company's accounts with its partners, and its capital.

import { isPartnerAmongOthers, lenderOf } from '#shared/analiz/accounts/current-accounts.ts';
import { isPositive } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { ownMethod, type RiskSeverity } from '#shared/denetim/hesap-risk/scoring.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { formatPercent, formatRatio, formatTRY } from '#shared/text/display.ts';
import { TAX_RISK_DEFS } from '#shared/uyum/tax-risk/definitions.ts';
import { dueInterestText } from '../../../kapanis/items/partners.ts';
import { TTK376_LEVEL_TEXTS, type Ttk376Level, ttk376Degerlendir } from '../../../uyum/ttk376.ts';
import type { ScanContext, ScanLine } from '../context.ts';
import {
  applied,
  balanceOf,
  codesOf,
  creditOf,
  debitOf,
  guidanceOf,
  type HesapRiskRule,
  hit,
  isCredit,
  isDebit,
  isOf,
  LINKS,
  linesOf,
  notComputable,
  outOfScope,
  PARAMETER_SCREEN,
  type RuleHit,
  ratioOf,
  stands,
  step,
  sumCredit,
  sumNet,
} from '../rule.ts';
import { adatSuggestion } from './cash.ts';

/**
 * Accounts 131 and 231 qualify by code alone; the second test looks at the name too, for partners
 * kept in other accounts.
 */
const isFromPartners = (line: ScanLine): boolean =>
  isOf(line, ['131', '231']) || isPartnerAmongOthers(line.code, line.name);
/**
 * May be undefined; partnerRatio then shows the ratio without a judgement.
 */
const HESAPRISK_ORTAKLARDAN_ALACAK_ESIGI = { dikkat: TAX_RISK_DEFS.ORTAKLARDAN_ALACAKLAR.thresholds.ortaMin };
/**
 * A share of the statutory multiple, not a multiple itself.
 */
const HESAPRISK_ORTULU_SERMAYE = { attentionFactor: ownMethod('0.8') };

/**
 * Supplies wording and evidence only. The severity does not depend on this ratio, because a
 * balance below the threshold still calls for interest. Each clause starts with a space, as the
 * caller appends it directly after a full stop.
 */
function partnerRatio(
  { totals: { ozkaynak, aktif } }: ScanContext,
  total: Decimal,
): { clause: string; evidence: RuleHit['evidence'] } {
  // Equity is preferred and total assets are the fallback. With equity of −200,000 and assets of
  // 1,000,000, the ratio is taken over the assets.
  const base = [ozkaynak, aktif].find((amount) => amount.gt(0));
  if (!base)
    return { clause: ' Özkaynak ve aktif toplamı pozitif olmadığı için oran hesaplanamadı.', evidence: {} };
  const { dikkat } = HESAPRISK_ORTAKLARDAN_ALACAK_ESIGI;
  const ratio = ratioOf(total, base);
  const evidence = { payda: formatTRY(base), oran: formatPercent(ratio) };
  // Tests the same condition as the choice of base above; the two must change together or the text
  // would name the wrong denominator.
  const phrase = ozkaynak.gt(0) ? 'özkaynağa' : 'aktif toplamına (özkaynak pozitif olmadığı için)';
  const measured = ` Ortaklardan alacaklar toplamı ${formatTRY(total)}; ${phrase} (${evidence.payda}) oranı ${evidence.oran}`;
  if (dikkat === undefined) return { clause: `${measured}.`, evidence };
  const esik = formatPercent(dikkat);
  return {
    clause: ratio.gte(dikkat)
      ? `${measured} ve Vergi İnceleme Riski dikkat eşiği (${esik}) aşılmış.`
      : `${measured}; Vergi İnceleme Riski dikkat eşiğinin (${esik}) altında olsa da bakiye emsal faiz hesabı gerektirir.`,
    evidence: { ...evidence, esik },
  };
}

/**
 * Two kinds of lines pass through this rule: balances with partners, whose severity depends on
 * booked interest, and money lent to affiliates, which is ORTA throughout.
 */
export const ORTAKLARDAN_ALACAK: HesapRiskRule = {
  code: 'ORTAKLARDAN_ALACAK',
  name: 'Ortaklardan alacak',
  severity: 'YUKSEK',
  appliesTo:
    '131 ve 231 Ortaklardan Alacaklar; 132, 133, 232 ve 233 İştiraklerden ve Bağlı Ortaklıklardan Alacaklar; grup şirketlerinin 136 ve 236 hesapları',
  description:
    'Ortakların ve grup şirketlerinin şirket parasını kullanıp kullanmadığını denetler. Faizsiz kullandırılan her tutar örtülü kazanç dağıtımı sayılabilir.',
  basis: TAX_RISK_DEFS.ORTAKLARDAN_ALACAKLAR.basis,
  thresholdText:
    'Eşik yok: 1 TL teknik toleransı aşan her borç bakiye emsal faiz hesabı gerektirir. Adat faizi gelir kaydedilmişse orta. İştiraklerden ve bağlı ortaklıklardan alacak orta: ödünç para olmayan kısmı da bu hesaplardadır.',
  thresholdSource: 'Kanun hükmü; oran, Vergi İnceleme Riski dikkat eşiğiyle birlikte gösterilir.',
  generalThreshold: false,
  ...guidanceOf('ORTAKLARDAN_ALACAKLAR', 'muhasebe'),
  related: [LINKS.taxRisk('ORTAKLARDAN_ALACAKLAR')],
  // The second test admits lines that lenderOf classes as lent, with the sister accounts of the
  // context as a further input. evaluate later separates them from the partner lines.
  scope: (line, { sisterAccounts }) =>
    isFromPartners(line) || lenderOf(line.code, line.name, sisterAccounts.has(line.code)) === 'lent',
  evaluate(context, scoped) {
    const outside = outsideCapitalRule('ORTAK_ADATI', context.companyType);
    if (outside) return outOfScope(outside);
    const lines = scoped.filter((line) => isFromPartners(line));
    // The includes test compares object identity, which works because both lists are filtered from
    // the same scoped array. It keeps a line that meets both scope tests from being reported
    // twice.
    const lent = scoped.filter((line) => isDebit(line) && !lines.includes(line));
    const { affiliateLoans: loans } = context;
    // The total comes from the partner interest calculation and not from the sum of the lines, so
    // it can differ from the balances shown on the hits.
    const total = context.partnerInterest.drawn.value;
    const { clause, evidence } = partnerRatio(context, total);
    const evidenceCodes = codesOf(lines);
    const { booked, charged, due, highest, knowsDays, reason } = context.partnerInterest;
    // Either false or a formatted amount. Its truthiness decides three things below: the text, the
    // extra evidence and the step down from YUKSEK to ORTA.
    const interest = booked === 'evet' && formatTRY(charged.value);
    // The reckoned interest is used only when the daily balances are known and both the highest
    // balance and the amount due are present; otherwise null leads to an estimate per line.
    const reckoned = knowsDays && highest && due.value ? formatTRY(due.value) : null;
    // Covers interest income that was recorded but did not earn the "evet" state. The amount due
    // and the reason are added when present, and the severity remains YUKSEK.
    const bookedText = isPositive(charged)
      ? ` Kaydedilen faiz geliri ${formatTRY(charged.value)}${due.value ? `, ${dueInterestText(due)}` : ''}${reason ? `; ${reason}` : ''}.`
      : '';
    const chargedText = interest
      ? ` Ortaklardan ${interest} adat faizi gelir kaydedilmiş; tutarının günlük bakiyelere uyduğunu kontrol edin.`
      : bookedText;
    const ofAffiliates = lent.map((line) =>
      hit(
        line,
        'ORTA',
        `${stands(line)}. ${loans?.text}`,
        { bakiye: balanceOf(line) },
        { suggestions: loans ? [loans.advice] : [], evidenceCodes: codesOf(lent) },
      ),
    );
    // Partner lines with a credit balance get no hit, yet their codes stay in the evidence because
    // evidenceCodes was built from the unfiltered list.
    return applied([
      ...lines.filter(isDebit).map((line) => {
        // The reckoned figure covers the partners together for the year, so the same amount
        // appears on each hit. The fallback works from the net of the single line instead.
        const adat = reckoned
          ? {
              text: `Ortakların günlük bakiyelerine göre bu yılın adat faizi ${reckoned} (KDV hariç); KDV'li faturayla yansıtılmalıdır.`,
              evidence: { adat: reckoned },
            }
          : adatSuggestion(context, line.net, 'bakiye');
        return hit(
          line,
          interest ? 'ORTA' : 'YUKSEK',
          `${stands(line)}.${clause}${chargedText}`,
          {
            bakiye: balanceOf(line),
            toplam: formatTRY(total),
            ...(interest && { faiz: interest }),
            ...adat.evidence,
            ...evidence,
          },
          { suggestions: [adat.text], evidenceCodes },
        );
      }),
      ...ofAffiliates,
    ]);
  },
};

interface Verdict {
  severity: RiskSeverity;
  clause: string;
}

/**
 * Compares partner debt with equity at the end of the period and lets the outcome of the
 * compliance test soften the result. Evidence without a verdict means the ratio was measured and
 * lies below the attention level; an empty object means there was no multiple to measure against.
 */
function thinCapOf(
  debt: Decimal,
  equity: Decimal,
  multiple: Decimal | undefined,
  tested: string | undefined,
): { verdict?: Verdict; evidence?: RuleHit['evidence'] } {
  const [toplam, ozkaynak] = [formatTRY(debt), formatTRY(equity)];
  // Must stand before the next branch, which catches the same equity without looking at the test.
  // In the other order, a passed test could no longer lower the severity to ORTA.
  if (!equity.gt(0) && tested === 'UYGUN')
    return {
      verdict: {
        severity: 'ORTA',
        clause: `Özkaynak ${ozkaynak} iken ortaklara borçlar ${toplam}. Kanuni eşik dönem başı özkaynağına uygulanır ve Uyum Testleri’ne göre bu dönem aşılmıyor; özkaynak böyle kalırsa gelecek dönem borçlanmanın tamamı örtülü sermaye sayılabilir.`,
      },
    };
  // Takes in zero as well as negative equity, which also keeps the division below from a zero
  // denominator.
  if (!equity.gt(0))
    return {
      verdict: {
        severity: 'YUKSEK',
        clause: `Özkaynak ${ozkaynak} iken ortaklara borçlar ${toplam}; borçlanmanın tamamı örtülü sermaye sayılma riskindedir.`,
      },
    };
  if (!multiple) return {};
  const ratio = ratioOf(debt, equity);
  // With a multiple of 3 the attention level is 2.4. Debt of 500,000 on equity of 200,000 gives
  // 2.5, which is ORTA; debt of 700,000 gives 3.5 and passes the statutory multiple itself.
  const attention = multiple.times(HESAPRISK_ORTULU_SERMAYE.attentionFactor.value);
  const evidence = {
    oran: formatRatio(ratio),
    kat: formatRatio(multiple),
    dikkatKat: formatRatio(attention),
  };
  const measured = `Ortaklara borçlar ${toplam}; özkaynağın (${ozkaynak}) ${evidence.oran}`;
  // The evidence is returned even without a verdict, because the caller may still raise a finding
  // from the compliance test and then shows this ratio beside it.
  if (ratio.lt(attention)) return { evidence };
  // A ratio exactly equal to the multiple counts as over it.
  return { evidence, verdict: verdictOn(ratio.gte(multiple), tested, measured, evidence) };
}

/**
 * Below the multiple the test outcome plays no part. Above it, a passed or uncomputable test holds
 * the severity at ORTA, since closing equity is not the measure the law uses.
 */
function verdictOn(
  isOver: boolean,
  tested: string | undefined,
  measured: string,
  { kat, dikkatKat }: { kat: string; dikkatKat: string },
): Verdict {
  if (!isOver)
    return {
      severity: 'ORTA',
      clause: `${measured} katına ulaştı ve kanuni eşiğe (${kat} kat) yaklaşılıyor (dikkat eşiği ${dikkatKat} kat).`,
    };
  // The law measures against the equity with which the period began (KVK md. 12).
  const ofOpening = `${measured} katı. Kanuni eşik (${kat} kat) dönem başı özkaynağına uygulanır`;
  if (tested === 'UYGUN')
    return {
      severity: 'ORTA',
      clause: `${ofOpening} ve Uyum Testleri’ne göre bu dönem aşılmıyor; borç ve özkaynak böyle kalırsa gelecek dönem aşılabilir.`,
    };
  if (tested === 'HESAPLANAMADI')
    return {
      severity: 'ORTA',
      clause: `${ofOpening}; bu dönem aşılıp aşılmadığını Uyum Testleri hesaplayamadı.`,
    };
  // Reached for the remaining outcomes, including when there is no compliance result at all.
  return {
    severity: 'YUKSEK',
    clause: `${measured} katı ve kanuni eşik (${kat} kat) aşılmış. Aşan kısma isabet eden faiz ve kur farkı kanunen kabul edilmeyen gider sayılır.`,
  };
}

/**
 * Combines two sources: its own ratio on closing figures and the stored compliance result. The own
 * verdict has priority; the test fills in where it gives none.
 */
export const ORTAKLARA_BORC_ORTULU_SERMAYE: HesapRiskRule = {
  code: 'ORTAKLARA_BORC_ORTULU_SERMAYE',
  measures: 'sirket',
  name: 'Ortaklara borç ve örtülü sermaye',
  severity: 'YUKSEK',
  appliesTo: '331 ve 431 Ortaklara Borçlar',
  description:
    'Ortaklara borçların dönem sonu özkaynağına oranını kanuni katla karşılaştırır; dönem başı özkaynağını esas alan Uyum Testleri sonucunu da okur.',
  basis: TAX_RISK_DEFS.ORTULU_SERMAYE.basis,
  thresholdText: `Borç / özkaynak ≥ kanuni kat → yüksek (Uyum Testleri’nde sınır aşılmıyorsa orta); kanuni katın ${formatPercent(HESAPRISK_ORTULU_SERMAYE.attentionFactor.value, 0)} kadarına ulaşırsa orta.`,
  thresholdSource: 'Yasal parametre ORTULU_SERMAYE_KATI.',
  generalThreshold: false,
  ...guidanceOf('ORTULU_SERMAYE', 'musavir'),
  related: [LINKS.compliance, LINKS.taxRisk('ORTULU_SERMAYE')],
  scope: (line) => isOf(line, ['331', '431']),
  evaluate({ params, totals, compliance, companyType }, lines) {
    const outside = outsideCapitalRule('ORTULU_SERMAYE', companyType);
    if (outside) return outOfScope(outside);
    const tested = compliance.get('ORTULU_SERMAYE');
    // Gives up only when both sources are missing. With a test result but no multiple, the rule
    // can still report a risky outcome.
    if (!params.ortuluSermayeKati && !tested)
      return notComputable(
        `ORTULU_SERMAYE_KATI parametresi tanımlı değil ve Uyum Testleri sonucu yok; kanuni kat yasal parametre setinden okunur. ${PARAMETER_SCREEN} ekranından tanımlayın.`,
      );
    const debt = sumCredit(lines);
    const own = thinCapOf(debt, totals.ozkaynak, params.ortuluSermayeKati?.value, tested?.status);
    // The test's own finding is used when closing figures raise no concern, for instance when
    // partner debt was repaid before the period ended. The expression is false if neither source
    // objects.
    const verdict: Verdict | false =
      own.verdict ??
      (tested?.status === 'RISKLI' && {
        severity: 'YUKSEK',
        clause: `Uyum Testleri örtülü sermaye testi riskli sonuç veriyor: ${tested.resultText}`,
      });
    // The last day is within the limit, but the test could not tell whether every day was.
    if (!verdict) return tested?.status === 'HESAPLANAMADI' ? notComputable(tested.resultText) : applied();
    const evidence = {
      toplam: formatTRY(debt),
      ozkaynak: formatTRY(totals.ozkaynak),
      ...(tested && { uyumSonucu: tested.resultText }),
      ...own.evidence,
    };
    const evidenceCodes = codesOf(lines);
    // The verdict concerns the company as a whole and is repeated on each creditor line, with only
    // the balance differing. Without a credit line nothing is reported, even if equity is
    // negative.
    return applied(
      lines
        .filter(isCredit)
        .map((line) =>
          hit(
            line,
            verdict.severity,
            `${stands(line)}. ${verdict.clause}`,
            { ...evidence, bakiye: balanceOf(line) },
            { evidenceCodes },
          ),
        ),
    );
  },
};

/**
 * A status outside this map, such as HESAPLANAMADI or the empty fallback, yields undefined, which
 * evaluate reports as not computable. UYGUN maps to 0, so the level has to be compared with
 * undefined and not tested for truthiness.
 */
const LEVEL_OF_TEST: Readonly<Record<string, Ttk376Level>> = { UYGUN: 0, DIKKAT: 1, RISKLI: 2 };
const CAPITAL_LOSS = guidanceOf('SERMAYE_KAYBI', 'yonetim');
const isLoss = debitOf('580', '591');

/**
 * The result belongs to the company, but a hit needs a line, so it is attached to the loss
 * accounts or, failing those, to capital.
 */
export const SERMAYE_KAYBI: HesapRiskRule = {
  code: 'SERMAYE_KAYBI',
  measures: 'sirket',
  name: 'Sermaye kaybı (TTK 376)',
  severity: 'KRITIK',
  appliesTo: '580 Geçmiş Yıllar Zararları ve 591 Dönem Net Zararı (zarar yoksa 500 Sermaye)',
  description:
    'Sermaye ve kanuni yedeklerin karşılıksız kalan oranını TTK 376 eşikleriyle karşılaştırır; Uyum Testleri sonucu varsa onu da okur. Üçte iki kayıp ve borca batıklık kritik, yarı kayıp yüksek sayılır.',
  basis: TAX_RISK_DEFS.SERMAYE_KAYBI.basis,
  thresholdText:
    'Kayıp oranı = 1 − (özkaynak + 501 ödenmemiş sermaye) / (500 sermaye + 540 yasal yedekler); ≥ TTK376_UCTEIKI_ESIK veya düzeltilmiş özkaynak < ₺0 → kritik; ≥ TTK376_YARI_ESIK → yüksek. Uyum Testleri ile aynı motor.',
  thresholdSource: 'Yasal parametreler TTK376_YARI_ESIK ve TTK376_UCTEIKI_ESIK (Uyum Testleri ile aynı).',
  generalThreshold: false,
  treatment: [
    ...CAPITAL_LOSS.treatment,
    step(
      'Borca batıklık şüphesinde aktiflerin rayiç değerli ara bilançosunu çıkarın ve hukukçu görüşü alın.',
      'hukuk',
    ),
  ],
  documents: CAPITAL_LOSS.documents,
  related: [
    LINKS.compliance,
    LINKS.taxRisk('SERMAYE_KAYBI'),
    { route: '/banka/kovenantlar', title: 'Kovenantlar' },
  ],
  // Account 500 is admitted so that a capital loss still has a line to appear on when neither loss
  // account has a balance.
  scope: (line) => creditOf('500')(line) || isLoss(line),
  evaluate(context, lines) {
    const { params, totals, compliance } = context;
    const outside = outsideCapitalRule('TTK376', context.companyType);
    if (outside) return outOfScope(outside);
    // Looks in the context because 501 and 540 are outside scope and would be missing from the
    // scoped lines.
    const netOf = (mainCode: string) => sumNet(linesOf(context, [mainCode]));
    // Credit accounts are negated to give positive amounts, while 501 already has a debit net.
    // Missing parameters are passed as null and not as zero, which would act as a real threshold.
    // By the formula in thresholdText, capital of 1,000,000, reserves of 200,000, no unpaid
    // capital and equity of 300,000 give a loss of 1 − 300,000 / 1,200,000 = 75%.
    const loss = ttk376Degerlendir({
      capital: netOf('500').neg(),
      unpaidCapital: netOf('501'),
      legalReserves: netOf('540').neg(),
      equity: totals.ozkaynak,
      half: params.ttkYari?.value ?? null,
      twoThirds: params.ttkUcteIki?.value ?? null,
    });
    const tested = compliance.get('TTK376');
    // Over-indebtedness needs no threshold; for the other levels the run's own test stands in when they are missing.
    const level = loss.reason && !loss.insolvent ? LEVEL_OF_TEST[tested?.status ?? ''] : loss.level;
    if (level === undefined) return notComputable(loss.reason ?? 'TTK 376 testi hesaplanamadı.');
    // Only a profit that lacks its cost of sales may have made the capital good.
    if (level === 0 && tested?.status === 'HESAPLANAMADI') return notComputable(tested.resultText);
    // Comes after the uncomputable check above, which would otherwise be skipped and reported as
    // no loss.
    if (level === 0) return applied();
    const { result, action } = TTK376_LEVEL_TEXTS[level];
    const evidence = {
      taban: formatTRY(loss.base),
      ozkaynak: formatTRY(loss.adjustedEquity),
      oran: formatPercent(loss.lossRatio),
      ...(tested && { uyumSonucu: tested.resultText }),
    };
    // Lists the accounts behind the calculation together with the loss accounts, whether or not
    // they are in scope.
    const options = {
      suggestions: [action],
      evidenceCodes: codesOf(linesOf(context, ['500', '501', '540', '580', '591'])),
    };
    // If there are loss lines, they alone carry the finding: with both 500 and 591 in scope, only
    // 591 is hit. Level 0 has already returned, so a level other than 1 is KRITIK.
    return applied(
      (lines.some(isLoss) ? lines.filter(isLoss) : lines).map((line) =>
        hit(
          line,
          level === 1 ? 'YUKSEK' : 'KRITIK',
          `${stands(line)}. ${result} Sermaye ve yasal yedekler ${evidence.taban}, düzeltilmiş özkaynak ${evidence.ozkaynak}; kayıp oranı ${evidence.oran}.`,
          evidence,
          options,
        ),
      ),
    );
  },
};
