// Amounts that are too large a part of the period's expenses or sales.

import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { ownMethod } from '#shared/denetim/hesap-risk/scoring.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import {
  isMemoKkeg,
  isNamedKkeg,
  isOfEarlierYear,
  isStaffProvision,
  notDeductibleGroups,
  PROVISION_ACCOUNTS,
} from '#shared/vergi/kkeg.ts';
import type { ScanLine } from '../context.ts';
import {
  applied,
  balanceOf,
  codesOf,
  creditOf,
  debitOf,
  GENERAL,
  type HesapRiskRule,
  hasBalance,
  hit,
  isDebit,
  isOf,
  LINKS,
  label,
  MISSING_EXPENSE,
  type MissingItem,
  notComputable,
  outOfScope,
  type RuleHit,
  ratioOf,
  stands,
  step,
  THP_BASIS,
  TOLERANCE,
} from '../rule.ts';

/**
 * The class 6 accounts that stand in for operating expenses when class 7 shows no spending.
 */
const OPERATING_EXPENSES = ['630', '631', '632'];

const HESAPRISK_KKEG_ESIGI = ownMethod('0.05');
const HESAPRISK_GIDER_YOGUNLASMA_ESIGI = ownMethod('0.6');
/**
 * A number of accounts; the other three thresholds here are shares.
 */
const HESAPRISK_GIDER_MIN_HESAP = ownMethod(5);
const HESAPRISK_DONEMSELLIK_ESIGI = ownMethod('0.1');

/** Provisions and earlier years' costs are no sign of fines or missing papers, though they may not be deducted either. */
const isOddCost = ({ code, name, mainCode }: ScanLine) =>
  !isStaffProvision(name) &&
  !PROVISION_ACCOUNTS.includes(mainCode ?? '') &&
  (mainCode === '689' || !isOfEarlierYear(code, name));
const isMemo = ({ code, name }: ScanLine) => isMemoKkeg(code, name);
/**
 * Account 689 is left out because scope takes it by its main code, whatever its name is.
 */
const isNamedCost = ({ code, name, mainCode }: ScanLine) => mainCode !== '689' && isNamedKkeg(code, name);

export const KKEG_YOGUNLUGU: HesapRiskRule = {
  code: 'KKEG_YOGUNLUGU',
  measures: 'sirket',
  name: 'Kanunen kabul edilmeyen gider yoğunluğu',
  severity: 'YUKSEK',
  appliesTo:
    '689 Diğer Olağandışı Gider ve Zararlar, adında "kanunen kabul edilmeyen" ya da kamu cezası geçen gider hesapları ve nazım hesaplar (ör. 950 / 951)',
  description:
    'Kanunen kabul edilmeyen gider (KKEG) tutarının dönem gider toplamına oranını denetler. Yüksek KKEG belgesiz gider, ceza ve örtülü kazanç kalemlerinin yoğunluğuna işaret eder.',
  basis:
    'KVK md. 11 ve GVK md. 41 (kabul edilmeyen giderler); THP 689 hesap açıklaması. KKEG beyannamede matraha eklenir.',
  thresholdText: `KKEG / dönem gider toplamı ≥ ${formatPercent(HESAPRISK_KKEG_ESIGI.value)}; 689 ve nazım hesap tutarlarının büyüğü alınır (çift sayım yapılmaz).`,
  ...GENERAL,
  treatment: [
    step(
      'KKEG dökümünü (ceza, gecikme zammı, örtülü kazanç, binek oto kısıtı, belgesiz gider) çıkarın.',
      'muhasebe',
    ),
    step('Dökümü kurumlar vergisi beyannamesindeki KKEG satırıyla karşılaştırın.', 'musavir'),
    step('Tekrarlayan KKEG kalemlerini önleyecek harcama onay kuralları belirleyin.', 'yonetim'),
  ],
  documents: ['KKEG dökümü', 'Kurumlar vergisi beyannamesi KKEG satırı', 'Ceza ve gecikme zammı belgeleri'],
  related: [LINKS.declaration, LINKS.income],
  // An account qualifies by its main code, its name or as a memo account, and must then also pass
  // isOddCost and show spending. Since spentOn falls back on the turnover, a class 7 account
  // already emptied at year end stays in scope. It is declared further down, which works because
  // this function runs only after the module has loaded.
  scope: (line) =>
    (line.mainCode === '689' || isNamedCost(line) || isMemo(line)) && isOddCost(line) && spentOn(line).gt(0),
  // The amount is computed from all lines of the scan, while the scoped lines serve only to be hit
  // and listed.
  evaluate({ lines: all, totals: { expenseTotal } }, lines) {
    if (!expenseTotal) return notComputable(MISSING_EXPENSE);
    // The same cost may stand both in 689 and in a memo account, so the groups are not added up;
    // the one with the largest total is taken. Groups of 40,000 and 55,000 give 55,000, not
    // 95,000. The mapping renames the turnovers to the fields the grouping reads, with zero where
    // the trial balance has none.
    const [largest] = notDeductibleGroups(all.filter(isOddCost), ({ debitTotal, creditTotal, ...line }) => ({
      ...line,
      debit: debitTotal ?? ZERO,
      credit: creditTotal ?? ZERO,
    })).toSorted((a, b) => b.total.comparedTo(a.total));
    // Without any group the amount is zero, the ratio is zero, and the rule ends with no hits.
    const amount = largest?.total ?? ZERO;
    const ratio = ratioOf(amount, expenseTotal);
    if (ratio.lt(HESAPRISK_KKEG_ESIGI.value)) return applied();
    // Tells the reader which group won: a single memo line in it is enough to name the memo
    // accounts.
    const source = largest?.lines.some(({ line }) => isMemo(line))
      ? 'kanunen kabul edilmeyen gider nazım hesabı'
      : '689 ve adında KKEG ya da ceza geçen gider hesapları';
    const shown = {
      kkeg: formatTRY(amount),
      gider: formatTRY(expenseTotal),
      oran: formatPercent(ratio),
      esik: formatPercent(HESAPRISK_KKEG_ESIGI.value),
      kaynak: '689',
    };
    const evidenceCodes = codesOf(lines);
    // Lines of the smaller group are hit too, although their amounts are not in the ratio. A line
    // whose net is not positive got into scope by its turnover, so the text speaks of what was
    // posted in the period and not of a balance.
    return applied(
      lines.map((line) =>
        hit(
          line,
          'YUKSEK',
          `${line.net.gt(0) ? stands(line) : `${label(line)} hesabına dönemde ${spentText(line)} yazılmış`}. Kanunen kabul edilmeyen gider tutarı ${shown.kkeg} (${source}); dönem gider toplamına (${shown.gider}) oranı ${shown.oran} ve genel dikkat eşiği (${shown.esik}) aşılmış.`,
          { bakiye: spentText(line), ...shown },
          { evidenceCodes },
        ),
      ),
    );
  },
};

/** What was spent on an account. One of class 7 that was emptied at the year's end still tells it by its turnover. */
export const spentOn = ({ klass, net, debitTotal }: ScanLine): Decimal =>
  klass === '7' && net.abs().lte(TOLERANCE) && debitTotal ? debitTotal : net;

const spentText = (line: ScanLine): string => formatTRY(spentOn(line));

/** Class 6 repeats what class 7 has reflected, so it counts only where class 7 had nothing. */
export function countedOnce(lines: readonly ScanLine[]): ScanLine[] {
  // Accounts with one lira or less of spending are dropped first, so that a remainder left in
  // class 7 does not push out the real figures of class 6.
  const open = lines.filter((line) => spentOn(line).gt(TOLERANCE));
  const costs = open.filter(({ klass }) => klass === '7');
  // One account of class 7 with spending is enough to set class 6 aside. With 100,000 on 770 and
  // the same 100,000 reflected to 632, only 770 comes back and the sum is 100,000, not 200,000.
  return costs.length ? costs : open;
}

/**
 * Reflection accounts also belong to class 7 but have a credit character; without that test they
 * would count as expenses. In class 6 only the three listed accounts qualify.
 */
export const isOperatingExpense = (line: ScanLine): boolean =>
  (line.klass === '7' && line.character === 'borc') || isOf(line, OPERATING_EXPENSES);

/**
 * Unlike the KKEG rule it has no measures entry, because each account is judged by its own share.
 */
export const GIDER_YOGUNLASMASI: HesapRiskRule = {
  code: 'GIDER_YOGUNLASMASI',
  name: 'Tek gider hesabında yoğunlaşma',
  severity: 'DUSUK',
  appliesTo: '7 sınıfı gider hesapları (7/A ve 7/B; yansıtma hariç), yoksa 630–632 faaliyet giderleri',
  description:
    'Faaliyet giderlerinin tek bir hesapta yoğunlaşıp yoğunlaşmadığını denetler. Tek hesapta biriken giderler sınıflama hatasına veya belgelendirme zayıflığına işaret edebilir.',
  basis: `${THP_BASIS}: giderler niteliklerine göre ilgili hesaplarda izlenir.`,
  thresholdText: `Tek hesap / faaliyet giderleri toplamı ≥ ${formatPercent(HESAPRISK_GIDER_YOGUNLASMA_ESIGI.value)}; en az ${HESAPRISK_GIDER_MIN_HESAP.value} gider hesabı gerekir.`,
  ...GENERAL,
  treatment: [
    step('Hesabın alt kırılımını (gider türü, tedarikçi) çıkarın.', 'muhasebe'),
    step('Farklı nitelikteki giderleri ilgili gider hesaplarına sınıflayın.', 'muhasebe'),
  ],
  documents: ['Gider hesabı kalem dökümü', 'Büyük tutarlı gider faturaları'],
  related: [LINKS.income],
  scope: (line) => isOperatingExpense(line) && spentOn(line).gt(0),
  evaluate(_, lines) {
    // The minimum below and the total are both taken after this step, so expenses repeated in
    // class 6 neither help to reach the minimum nor halve the shares.
    const measured = countedOnce(lines);
    const least = HESAPRISK_GIDER_MIN_HESAP.value;
    // With very few accounts a large share is unavoidable: a single account would have a share of
    // 1. This is reported as out of scope, not as a failed calculation.
    if (measured.length < least)
      return outOfScope(
        `Gider yoğunlaşması en az ${least} faaliyet gideri hesabıyla ölçülür; mizanda ${measured.length} gider hesabı bulunuyor.`,
      );
    // Cannot be zero, since each measured account has more than one lira and there are at least
    // five of them.
    const total = sumOf(measured, spentOn);
    // An empty array drops the account and a single hit is kept. Of a total of 1,000,000, an
    // account with 650,000 has a share of 0.65 and is hit. As the threshold is above one half and
    // the amounts are positive, at most one account can reach it.
    return applied(
      measured.flatMap((line) => {
        const share = ratioOf(spentOn(line), total);
        if (share.lt(HESAPRISK_GIDER_YOGUNLASMA_ESIGI.value)) return [];
        const shown = {
          bakiye: spentText(line),
          toplam: formatTRY(total),
          pay: formatPercent(share),
          esik: formatPercent(HESAPRISK_GIDER_YOGUNLASMA_ESIGI.value),
        };
        return hit(
          line,
          'DUSUK',
          `${label(line)} ${shown.bakiye} ile faaliyet giderleri toplamının (${shown.toplam}) ${shown.pay} kadarını tek başına oluşturuyor; genel yoğunlaşma eşiği ${shown.esik}.`,
          shown,
        );
      }),
    );
  },
};

/**
 * Ties each kind to the field of totals it is divided by, the words for it in the diagnosis, and
 * the reason given when that field is empty. The keys are also printed in the diagnosis.
 */
const DEFERRED = {
  gider: { base: 'expenseTotal', phrase: 'dönem gider toplamına', reason: MISSING_EXPENSE },
  gelir: {
    base: 'grossSales',
    phrase: 'brüt satışlara',
    reason: 'Mizanda satış hesapları (600–602) açık değil; gelecek dönem gelirinin payı hesaplanamadı.',
  },
} as const;

export const DONEMSELLIK: HesapRiskRule = {
  code: 'DONEMSELLIK',
  name: 'Dönemsellik (gelecek dönemlere aktarılan tutar)',
  severity: 'DUSUK',
  appliesTo:
    '180 / 280 Gelecek Aylara / Yıllara Ait Giderler (payda dönem gider toplamı); 380 / 480 Gelecek Aylara / Yıllara Ait Gelirler (payda brüt satışlar)',
  description:
    'Gelecek dönemlere aktarılan gider ve gelirlerin ilgili dönem tutarına oranını denetler. Yüksek oran, gider veya gelirin dönemler arasında kaydırıldığı sorusunu doğurur.',
  basis:
    'Dönemsellik kavramı (MSUGT muhasebenin temel kavramları) ve THP 18 / 28 / 38 / 48 grup açıklamaları.',
  thresholdText: `Bakiye / ilgili dönem tutarı ≥ ${formatPercent(HESAPRISK_DONEMSELLIK_ESIGI.value)}.`,
  ...GENERAL,
  treatment: [
    step(
      'Peşin ödenen ve peşin tahsil edilen tutarların sözleşmelerini ve dönem dağılım tablosunu hazırlayın.',
      'muhasebe',
    ),
    step('Döneme ait kısmın gider veya gelir yazıldığını kontrol edin.', 'muhasebe'),
  ],
  documents: ['Sözleşmeler (kira, sigorta, hizmet)', 'Dönem dağılım (tahakkuk) tablosu'],
  related: [LINKS.income],
  // Each pair is accepted on its natural side only; a credit balance on 180 or a debit balance on
  // 380 is not measured.
  scope: (line) => debitOf('180', '280')(line) || creditOf('380', '480')(line),
  evaluate({ totals }, lines) {
    const hits: RuleHit[] = [];
    const unjudged: MissingItem[] = [];
    // Scope lets in balances down to a fraction of a lira; those of one lira or less are passed
    // over here without being reported as missing.
    for (const line of lines.filter(hasBalance)) {
      // The side is enough to tell the kind, because scope has already tied 180 and 280 to debit
      // and 380 and 480 to credit. Widening the scope would break this.
      const kind = isDebit(line) ? 'gider' : 'gelir';
      const { phrase, reason } = DEFERRED[kind];
      const base = totals[DEFERRED[kind].base];
      // Stays empty when the base is missing, which sends this account to the unjudged list while
      // the loop goes on. A prepaid expense of 120,000 against yearly expenses of 1,000,000 gives
      // 0.12 and is hit.
      const ratio = base && ratioOf(line.net.abs(), base);
      if (!ratio) unjudged.push({ code: line.code, reason });
      else if (ratio.gte(HESAPRISK_DONEMSELLIK_ESIGI.value)) {
        const shown = {
          bakiye: balanceOf(line),
          payda: formatTRY(base),
          oran: formatPercent(ratio),
          esik: formatPercent(HESAPRISK_DONEMSELLIK_ESIGI.value),
        };
        hits.push(
          hit(
            line,
            'DUSUK',
            `${label(line)} ${shown.bakiye}; ${phrase} (${shown.payda}) oranı ${shown.oran} ve gelecek dönemlere aktarılan ${kind} için genel dikkat eşiği (${shown.esik}) aşılmış.`,
            shown,
          ),
        );
      }
    }
    // Both lists may be filled at once, for instance when sales are known but expenses are not.
    return applied(hits, unjudged);
  },
};
