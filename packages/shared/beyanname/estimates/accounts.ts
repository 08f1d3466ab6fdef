import { PROGRESS_PAYMENTS } from '../../analiz/long-term-work.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '../../analiz/tablolar/lines/sums.ts';
import { parentCodesOf } from '../../belge/taninma/mizan/leaf-selection.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { PROVISION_ACCOUNTS } from '../../vergi/kkeg.ts';
import { PREPAID_TAX_ACCOUNT } from '../../vergi/withheld-tax.ts';

export const TURET_HESAPLAR = defined(
  {
    devredenKdv: '190',
    indirilecekKdv: '191',
    hesaplananKdv: '391',
    /** Of deliveries for export, among others. */
    digerIndirilecekKdv: '192',
    digerHesaplananKdv: '392',
    odenecekVergi: '360',
    alicilar: '120',
    saticilar: '320',
    sermaye: '50',
    brutSatislar: '60',
    /** Returned sales and discounts. */
    satisIndirimleri: '61',
    satistanIadeler: '610',
    /** Takes the sales when the income statement is closed. */
    donemKari: '690',
  },
  '1 Sıra No.lu MSUGT, Tekdüzen Hesap Planı.',
  '1994-01-01',
);

/** Takes what was invoiced before it was earned; its VAT is due all the same. */
export const INVOICED_AHEAD = ['380', '480', ...PROGRESS_PAYMENTS];

/** Without the sum of them all, which some trial balances print under "5". */
const EQUITY = ['50', '51', '52', '53', '54', '55', '56', '57', '58', '59'];

/**
 * All that the estimates read of a trial balance: the tax accounts, those of the income statement with the stocks, the
 * provisions, the memo accounts, and the equity, which tells whether the opening is in it.
 */
export const ESTIMATE_ACCOUNTS = [
  '136',
  '15',
  '17',
  '190',
  '191',
  '192',
  PREPAID_TAX_ACCOUNT,
  '35',
  '360',
  '391',
  '392',
  ...INVOICED_AHEAD,
  ...PROVISION_ACCOUNTS,
  ...EQUITY,
  '6',
  '7',
  '9',
];

/** Without the lines that repeat their sub-accounts' amounts. */
export function turetYaprakSatirlari(lines: readonly ParsedMizanLine[]): readonly ParsedMizanLine[] {
  const parents = parentCodesOf(lines);
  return parents.size ? lines.filter(({ accountCode }) => !parents.has(accountCode.trim())) : lines;
}

export interface AccountTotal {
  /** The trial balance has such an account. */
  var: boolean;
  /** false when no amount is known; the sum then says nothing. */
  okundu: boolean;
  tutar: Decimal;
  kaynaklar: SourceRef[];
}

type AmountOf = (line: ParsedMizanLine) => Decimal | undefined;

export const debitMovement: AmountOf = (line) => line.debitTotal;
export const creditMovement: AmountOf = (line) => line.creditTotal;
export const creditLessDebit: AmountOf = (line) =>
  line.debitTotal && line.creditTotal?.minus(line.debitTotal);

export function topla(
  lines: readonly ParsedMizanLine[],
  codes: readonly string[],
  amountOf: AmountOf,
): AccountTotal {
  const own = linesUnder(lines, codes);
  const total: AccountTotal = { var: own.length > 0, okundu: false, tutar: ZERO, kaynaklar: [] };
  for (const line of own) {
    const amount = amountOf(line);
    if (!amount) continue;
    total.okundu = true;
    total.tutar = total.tutar.plus(amount);
    const code = line.accountCode.trim();
    if (!amount.isZero()) total.kaynaklar.push(src('mizan', code, `${code} ${line.accountName}`, { amount }));
  }
  return total;
}
