// What is owed to the state and to the staff.

import { sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import { ownMethod } from '#shared/denetim/hesap-risk/scoring.ts';
import { Decimal, ONE, toMoney, ZERO } from '#shared/money/decimal.ts';
import { formatPercent, formatRatio, formatTRY } from '#shared/text/display.ts';
import { vatNotCollected } from '#shared/vergi/kdv/not-collected.ts';
import type { ScanContext, ScanLine } from '../context.ts';
import {
  applied,
  balanceOf,
  codesOf,
  creditOf,
  GENERAL,
  type HesapRiskRule,
  hit,
  isCredit,
  isNamed,
  isOf,
  LINKS,
  linesOf,
  MISSING_EXPENSE,
  notComputable,
  PARAMETER_SCREEN,
  ratioOf,
  stands,
  step,
  sumCredit,
  sumNet,
  TOLERANCE,
} from '../rule.ts';
import { countedOnce, isOperatingExpense, spentOn } from './expenses.ts';

/**
 * Multiples of an average month, not shares.
 */
const HESAPRISK_VERGI_SGK_AY_ESIGI = ownMethod(2);
const HESAPRISK_PERSONEL_BORCU_AY_ESIGI = ownMethod(2);
const HESAPRISK_ISCILIK_HESAPLARI = ['720', '791', '792'];
/**
 * Shared by the scope, the evidence list and the text shown, so that they name the same accounts.
 */
const PUBLIC_DEBTS = ['360', '361', '368'];

/**
 * The debt is compared with an average month of expenses, so that a trial balance of three months
 * and one of twelve are judged alike.
 */
export const VERGI_SGK_BORCU_BIRIKMIS: HesapRiskRule = {
  code: 'VERGI_SGK_BORCU_BIRIKMIS',
  measures: 'sirket',
  name: 'Vergi ve SGK borcu birikmiş',
  severity: 'YUKSEK',
  appliesTo:
    '360 Ödenecek Vergi ve Fonlar, 361 Ödenecek Sosyal Güvenlik Kesintileri, 368 Vadesi Geçmiş… Vergi ve Diğer Yükümlülükler',
  description:
    'Ödenecek vergi ve SGK borçları toplamının aylık ortalama dönem giderine oranını denetler. Borç, olağan bir aylık tahakkukun çok üstündeyse ödemelerin aksadığı ve tecil ihtiyacı doğduğu düşünülür.',
  basis:
    '6183 sayılı AATUHK md. 48 (tecil) ve 5510 sayılı Kanun prim ödeme yükümlülüğü; THP 36 grup açıklamaları.',
  thresholdText: `(360 + 361 + 368) / aylık ortalama dönem gideri ≥ ${HESAPRISK_VERGI_SGK_AY_ESIGI.value} kat.`,
  ...GENERAL,
  treatment: [
    step('Ödenmemiş vergi ve SGK tahakkuklarının dökümünü vade sırasıyla çıkarın.', 'muhasebe'),
    step(
      'Vadesi geçen borçlar için tecil veya taksitlendirme imkânını değerlendirin (Uyum Testleri > tecil puanı).',
      'musavir',
    ),
    step('Nakit planına vergi ve SGK ödemelerini öncelikli kalem olarak ekleyin.', 'finans'),
  ],
  documents: ['Vergi ve SGK tahakkuk fişleri', 'Ödeme dekontları', 'Borç durum yazısı (vergi dairesi / SGK)'],
  related: [LINKS.compliance, { route: '/nakit/nakit-plani', title: 'Nakit Planı' }],
  scope: creditOf(...PUBLIC_DEBTS),
  evaluate(context, lines) {
    const {
      totals: { expenseTotal },
      months,
    } = context;
    // The missing total is passed on, and otherwise the average is rounded to money before it
    // divides, so that the ratio agrees with the monthly figure shown.
    const monthly = expenseTotal && toMoney(expenseTotal.div(months));
    // Covers a missing total as well as an average of zero or less, neither of which can be a
    // divisor.
    if (!monthly?.gt(0)) return notComputable(MISSING_EXPENSE);
    // Scope has kept out the debit balances, so an overpaid tax on one account does not reduce
    // what is owed on another.
    const debt = sumCredit(lines);
    // Expenses of 1,200,000 over 12 months make 100,000 a month; a debt of 250,000 is then 2.5
    // months and passes the threshold of 2.
    const multiple = ratioOf(debt, monthly);
    const threshold = HESAPRISK_VERGI_SGK_AY_ESIGI.value;
    if (multiple.lt(threshold)) return applied();
    const shown = {
      toplam: formatTRY(debt),
      aylik: formatTRY(monthly),
      gider: formatTRY(expenseTotal),
      ay: String(months),
      kat: formatRatio(multiple),
      esik: String(threshold),
      kapsam: PUBLIC_DEBTS.join(', '),
    };
    // Lists all lines of the three accounts, also those without a credit balance that are not hit.
    const evidenceCodes = codesOf(linesOf(context, PUBLIC_DEBTS));
    // Leaves out balances of one lira or less, just as sumCredit left them out of the debt.
    return applied(
      lines
        .filter(isCredit)
        .map((line) =>
          hit(
            line,
            'YUKSEK',
            `${stands(line)}. 360, 361 ve 368 toplamı ${shown.toplam}; aylık ortalama dönem gideri ${shown.aylik} (${shown.gider} / ${months} ay) olduğuna göre bu borç ${shown.kat} aylık gidere denk ve genel eşik (${threshold} kat) aşılmış.`,
            { bakiye: balanceOf(line), ...shown },
            { evidenceCodes },
          ),
        ),
    );
  },
};

/** "Danışmanlık ücretleri" are paid to others than the staff. */
const OUTSIDE_FEES =
  /\b(danisman|musavir|muhasebe|avukat|vekalet|hukuk|noter|denetim|ekspertiz|banka|komisyon|kargo|nakliye|otopark|otoyol|kopru|gecis|abone|lisans|ilan)/;

/**
 * Accounts 720, 791 and 792 count by their number, other operating expenses by their name. The
 * word ucret also means a fee, so it alone is checked against OUTSIDE_FEES; a name with personel,
 * maas or iscilik counts even if it holds one of those words too.
 */
const isLaborLine = (line: ScanLine) =>
  isOf(line, HESAPRISK_ISCILIK_HESAPLARI) ||
  (isOperatingExpense(line) &&
    (isNamed(line, /personel|maas|iscilik/) || (isNamed(line, /ucret/) && !isNamed(line, OUTSIDE_FEES))));

/** They hold the wages of production, by no name of their own once these are reflected. */
const PRODUCTION_COSTS = ['620', '622', '730', '740'];

/**
 * Compares what is owed to the staff with an average month of wages. Since wages can be hidden in
 * accounts whose names do not tell it, a high multiple is tested twice more before it becomes a
 * hit: against what the staff was credited with, and against production costs.
 */
export const PERSONEL_BORCU_BIRIKMIS: HesapRiskRule = {
  code: 'PERSONEL_BORCU_BIRIKMIS',
  measures: 'sirket',
  name: 'Personel borcu birikmiş (ücret ödenmiyor)',
  severity: 'ORTA',
  appliesTo:
    '335 Personele Borçlar (payda: 720, 791, 792 ve adında personel / ücret geçen gider alt hesapları)',
  description:
    'Personele borçların aylık ortalama işçilik giderine oranını denetler. Birden çok aylık ücretin ödenmemesi işçilik alacağı, SGK ve itibar riski doğurur.',
  basis: '4857 sayılı İş Kanunu md. 32 ve 34 (ücretin ödenmesi); THP 335 hesap açıklaması.',
  thresholdText: `335 / aylık ortalama işçilik gideri ≥ ${HESAPRISK_PERSONEL_BORCU_AY_ESIGI.value} ay.`,
  ...GENERAL,
  treatment: [
    step('Ödenmemiş ücretlerin kişi ve ay bazında dökümünü çıkarın.', 'ik'),
    step(
      'Ücretlerin banka aracılığıyla ödendiğini gösteren dekontları bordrolarla karşılaştırın.',
      'muhasebe',
    ),
    step('Gecikmiş ücretler için ödeme planı yapın ve nakit planına ekleyin.', 'finans'),
  ],
  documents: ['Ücret bordroları', 'Banka ücret ödeme dekontları', 'Personel borç dökümü'],
  related: [{ route: '/uyum/bordro/merkez', title: 'Bordro Merkezi' }],
  scope: creditOf('335'),
  evaluate(context, lines) {
    const { lines: all, months } = context;
    // Searched among all lines of the scan, as scope holds only account 335. Going through
    // countedOnce keeps wages reflected from class 7 to class 6 from being counted twice.
    const labour = countedOnce(all.filter(isLaborLine));
    // If anything is left, it has more than one lira of spending, so the sum below is positive.
    if (!labour.length)
      return notComputable(
        'İşçilik gideri ayrıştırılamadı: mizanda 720, 791, 792 veya adında personel, ücret, maaş ya da işçilik geçen gider alt hesabı yok.',
      );
    const expense = sumOf(labour, spentOn);
    const monthly = toMoney(expense.div(months));
    // With wages of 1,200,000 in 12 months and a debt of 300,000, the multiple is 300,000 /
    // 100,000 = 3.
    const multiple = ratioOf(sumCredit(lines), monthly);
    const threshold = HESAPRISK_PERSONEL_BORCU_AY_ESIGI.value;
    // Names may tell only a part of the wages; what the staff was credited with is never more than all of them.
    const credited = sumOf(lines, ({ creditTotal }) => creditTotal ?? ZERO);
    // The second test asks whether the debt is under two average months of what was credited to
    // 335. It is multiplied out, so neither rounding nor a zero divisor comes in: 300,000 x 12 =
    // 3,600,000 is below 2,400,000 x 2 = 4,800,000, and the multiple of 3 is dismissed. Where no
    // credit turnover is known the right side is zero and the test has no effect.
    if (multiple.lt(threshold) || sumCredit(lines).times(months).lt(credited.times(threshold)))
      return applied();
    // Lines already counted as labour by their name are taken out, or they would be added twice
    // below.
    const production = linesOf(context, PRODUCTION_COSTS).filter((line) => !isLaborLine(line));
    // The upper limit of monthly wages, as if production costs were wages in full. With 1,200,000
    // of known wages and 2,400,000 of production the limit is 300,000 a month, so a debt of
    // 300,000 lies anywhere between 1 and 3 months and cannot be judged. If it reaches the
    // threshold even against this limit, the hit is certain enough to report.
    const mostMonthly = toMoney(expense.plus(sumNet(production)).div(months));
    // The doubt arises only if the credit turnovers cannot settle it and no direct labour account
    // 720 is among the wages found.
    const isUnknown = !context.hasMovementTotals && !labour.some((line) => isOf(line, ['720']));
    // However much of production is wages, what is owed may still be too much.
    if (isUnknown && sumNet(production).gt(0) && ratioOf(sumCredit(lines), mostMonthly).lt(threshold))
      return notComputable(
        'Mizanda hareket toplamları yok; üretim ve hizmet maliyetindeki ücretler bilinmediği için personel borcunun kaç aylık ücrete denk olduğu ölçülemedi.',
      );
    // The figures shown rest on the wages that were identified, not on the upper limit.
    const shown = {
      aylik: formatTRY(monthly),
      iscilik: formatTRY(expense),
      ay: String(months),
      kat: formatRatio(multiple),
      esik: String(threshold),
    };
    const evidenceCodes = codesOf(labour);
    return applied(
      lines
        .filter(isCredit)
        .map((line) =>
          hit(
            line,
            'ORTA',
            `${stands(line)}; aylık ortalama işçilik gideri ${shown.aylik} (${shown.iscilik} / ${months} ay) olduğuna göre personel borcu ${shown.kat} aylık işçilik giderine denk ve genel eşik (${threshold} ay) aşılmış.`,
            { bakiye: balanceOf(line), ...shown },
            { evidenceCodes },
          ),
        ),
    );
  },
};

/**
 * Widens the range of legal rates at both ends, relative to the rate itself and not in percentage
 * points.
 */
const HESAPRISK_KDV_PAYI = ownMethod(
  '0.1',
  'Program yöntemi: satış dışı KDV’li işlemler için bırakılan pay.',
);

/** Interest, service income and sold assets, which are invoiced with VAT but are no sales. */
const BILLED_BESIDE_SALES = ['602', '642', '649', '679'];
/**
 * Read by their credit turnover, which is the cost of the assets that left the books; the debit
 * turnover of the accounts in WRITTEN_OFF is then taken off.
 */
const FIXED_ASSETS = ['250', '251', '252', '253', '254', '255', '256', '260', '261', '263', '264', '267'];
const WRITTEN_OFF = ['257', '268'];

/** What sold assets were invoiced for beside their profit: their cost less what was written off. */
const soldAssets = (context: ScanContext): Decimal =>
  Decimal.max(
    sumOf(linesOf(context, FIXED_ASSETS), ({ creditTotal }) => creditTotal ?? ZERO).minus(
      sumOf(linesOf(context, WRITTEN_OFF), ({ debitTotal }) => debitTotal ?? ZERO),
    ),
    ZERO,
  );

/** Of work over several years: each bill bears VAT at once (KDVK md. 10/c), and becomes a sale when all is finished. */
const PROGRESS_BILLS = ['350', '351', '352', '353', '354', '355', '356', '357', '358'];

/** By how much the period's bills exceed those that became sales in it. */
function billedInProgress(context: ScanContext): Decimal {
  // Credit balances are negative, so a growing stock of bills gives a positive result: from
  // -200,000 to -500,000 is 300,000 billed but not yet sold. When finished work is closed, from
  // -500,000 to 0, the result is -500,000, which takes out of sales what had borne its VAT
  // earlier.
  const { opening, previousOf } = context;
  const bills = linesOf(context, PROGRESS_BILLS);
  // The opening is looked up by main account and is preferred; otherwise the earlier net of each
  // line is summed. An account found in neither counts as zero.
  const before = opening
    ? sumOf(PROGRESS_BILLS, (code) => opening.get(code) ?? ZERO)
    : sumOf(bills, ({ code }) => previousOf?.(code)?.net ?? ZERO);
  return before.minus(sumNet(bills));
}

/** Contractors whose buyers withhold a part of the VAT may book it on both sides of 391. */
function uncollectedVat({ lines, previousOf }: ScanContext): Decimal {
  // Gives a line the field names that vatNotCollected works with. The same function is used for
  // the list and for the test in the callback, so both see the same accounts.
  const asAccount = ({ code, name }: ScanLine) => ({ accountCode: code, accountName: name });
  return vatNotCollected(lines.map(asAccount), (isMeant, side) =>
    sumOf(
      lines.filter((line) => isMeant(asAccount(line))),
      ({ code, [side]: total }) => {
        // The carried balance is taken off the turnover so that only the period's own movement
        // remains. It is taken off on its own side alone: a credit turnover of 50,000 with an
        // earlier net of -20,000 leaves 30,000, while an earlier debit balance leaves the 50,000
        // as it is.
        const opening = previousOf?.(code)?.net ?? ZERO;
        return (total ?? ZERO).minus(Decimal.max(side === 'debitTotal' ? opening : opening.neg(), ZERO));
      },
    ),
  );
}

/** Sales of as many months as the VAT: a balance may go back to the year's first day, and the turnovers only to the month's. */
const soldInTurnovers = (lines: readonly ScanLine[]): Decimal => {
  // Sales stand in credit, so the sign is turned to make them positive.
  const sold = sumNet(lines).neg();
  const moved = sumOf(lines, ({ creditTotal, debitTotal }) =>
    (creditTotal ?? ZERO).minus(debitTotal ?? ZERO),
  );
  // The smaller figure is the one that covers no more months than the VAT: a balance of 1,200,000
  // beside net turnovers of 800,000 gives 800,000. Where turnovers are missing or cancel out,
  // moved is zero and the balance has to do.
  return moved.gt(0) ? Decimal.min(sold, moved) : sold;
};

/**
 * Divides the VAT credited in the period by domestic sales and checks whether the result could be
 * a mix of legal rates. Since many ordinary events distort that ratio, it is recomputed with
 * several corrections, and one plausible result is enough to drop the finding.
 */
export const HESAPLANAN_KDV_SATIS: HesapRiskRule = {
  code: 'HESAPLANAN_KDV_SATIS',
  ofTurnovers: true,
  measures: 'sirket',
  name: 'Hesaplanan KDV satışlarla uyumsuz',
  severity: 'ORTA',
  appliesTo: '391 Hesaplanan KDV (alacak hareketi; payda 600 Yurt İçi Satışlar)',
  description:
    'Dönemde hesaplanan KDV’nin yurt içi satışlara oranını yasal KDV oranlarıyla karşılaştırır. Aralığın dışındaki oran istisna, tevkifat veya duran varlık satışıyla açıklanamıyorsa eksik kayda işaret eder.',
  basis: 'KDVK md. 28 (oran); THP 391 hesap açıklaması.',
  thresholdText: `391 alacak hareketi / 600, en düşük indirimli oranın altında veya genel oranın üstünde (${formatPercent(HESAPRISK_KDV_PAYI.value, 0)} pay bırakılır).`,
  thresholdSource: 'Yasal KDV oranı parametreleri.',
  generalThreshold: false,
  treatment: [
    step('Satışları KDV oranlarına, istisnalara ve tevkifata göre ayırın.', 'muhasebe'),
    step('Dökümü KDV beyannamelerindeki matrah ve hesaplanan KDV ile karşılaştırın.', 'musavir'),
  ],
  documents: ['KDV beyannameleri', '391 ve 600 muavinleri'],
  related: [LINKS.declaration],
  // No condition on the balance, because the rule reads credit turnovers and an account that
  // stands at zero may have had plenty of them.
  scope: (line) => line.mainCode === '391',
  evaluate(context, lines) {
    const { kdvGenel, kdvIndirimli } = context.params;
    if (!kdvGenel)
      return notComputable(
        `Genel KDV oranı parametresi tanımlı değil; ${PARAMETER_SCREEN} ekranından tanımlayın.`,
      );
    // The account is emptied every month, so its balance says nothing of the period.
    if (!context.hasMovementTotals)
      return notComputable(
        'Mizanda hareket toplamları bulunmadığı için dönemin hesaplanan KDV tutarı okunamadı.',
      );
    const salesLines = linesOf(context, ['600']);
    const sales = soldInTurnovers(salesLines);
    // Sales adjusted to what was actually invoiced with VAT in the period; it may be less than
    // sales when bills of earlier years turned into sales now.
    const taxed = sales.plus(billedInProgress(context));
    // The second test is needed besides the first because that adjustment can bring the base down
    // to zero or below, and the ratios divide by it.
    if (!sales.gt(TOLERANCE) || !taxed.gt(TOLERANCE))
      return notComputable(
        'Mizanda 600 Yurt İçi Satışlar açık değil; hesaplanan KDV satışlarla karşılaştırılamadı.',
      );
    // Taken in full, with any amount carried over from last year still inside; the corrections
    // follow below.
    const vat = sumOf(lines, ({ creditTotal }) => creditTotal ?? ZERO);
    // The plain ratio, used for the text and for the test on missing months. Whether there is a
    // hit is decided by the corrected shares.
    const ratio = ratioOf(vat, taxed);
    // The general rate is among the candidates, so without any reduced rate it is both the lowest
    // and the highest.
    const lowest = Decimal.min(kdvGenel.value, ...kdvIndirimli.map(({ value }) => value));
    const margin = HESAPRISK_KDV_PAYI.value;
    // Last year's VAT that was settled in the new one stands in its opening, also once it was settled in last year's books.
    const { opening, previousOf } = context;
    // Turned positive, and a debit opening counts as zero so that it cannot raise the VAT. The
    // opening is read for 391 as a whole, the earlier balances line by line.
    const carried = opening
      ? Decimal.max(opening.get('391')?.neg() ?? ZERO, ZERO)
      : sumOf(lines, ({ code }) => Decimal.max(previousOf?.(code)?.net.neg() ?? ZERO, ZERO));
    // If the lowest rate were 0.01 and the general rate 0.20, a margin of 0.1 would accept shares
    // from 0.009 to 0.22, both ends included.
    const isUsual = (share: Decimal) =>
      share.gte(lowest.times(ONE.minus(margin))) && share.lte(kdvGenel.value.times(ONE.plus(margin)));
    // The floor of zero keeps a net debit on these accounts from shrinking the base.
    const billed = Decimal.max(sumNet(linesOf(context, BILLED_BESIDE_SALES)).neg(), ZERO);
    const sold = soldAssets(context);
    // Three readings of the VAT are each divided by three bases, nine shares in all. Take VAT of
    // 300,000, taxed sales of 1,000,000, 60,000 carried over and 200,000 billed besides sales:
    // 0.30 and 0.24 are too high for a general rate of 0.20, but 240,000 / 1,200,000 = 0.20 fits.
    // The bases only grow from taxed, which is above one lira, so none of them is zero.
    const shares = [vat, vat.minus(carried), vat.minus(carried).minus(uncollectedVat(context))].flatMap(
      (own) => [taxed, taxed.plus(billed), taxed.plus(billed).plus(sold)].map((base) => ratioOf(own, base)),
    );
    // One explanation that fits is enough; only if none does is the account reported.
    if (shares.some(isUsual)) return applied();
    // Missing months of VAT can only make the ratio too low, so a ratio that is too high is still
    // reported.
    if (context.mayLackFirstMonths && ratio.lt(lowest))
      return notComputable(
        'Defter yıl içinde devralınmış: satışlar yılın başından beri, hesaplanan KDV ise yalnız sonraki ayların olabilir.',
      );
    // Shows the plain ratio and the legal rates without the margin, so the range printed is
    // narrower than the one applied.
    const shown = {
      kdv: formatTRY(vat),
      satis: formatTRY(taxed),
      oran: formatPercent(ratio),
      esik: `${formatPercent(lowest)}–${formatPercent(kdvGenel.value)}`,
    };
    // Progress bills are mentioned only if they changed the base, so that the words match the
    // amount shown as satis.
    const diagnosis = `Dönemde hesaplanan KDV ${shown.kdv}; ${taxed.eq(sales) ? 'yurt içi satışlara' : 'yurt içi satışlara ve hakedişlere'} (${shown.satis}) oranı ${shown.oran} ve yasal oran aralığının (${shown.esik}) dışında.`;
    const evidenceCodes = codesOf(salesLines);
    // The ratio belongs to 391 as a whole, so each of its lines gets the same text, with the sales
    // accounts as evidence.
    return applied(lines.map((line) => hit(line, 'ORTA', diagnosis, shown, { evidenceCodes })));
  },
};
