/*
 * Reckons for each month the customers and suppliers whose invoiced amounts reach the Ba-Bs limit,
 * and gives one estimate per form. Movements are grouped by month, summed by counterparty on the
 * side that the form looks at, and compared with the limit that holds on the month's first day. A
 * month after the forms were abolished, or with nobody at the limit, gets a reason in place of
 * figures, and so does one for which no limit is known.
 */
import { estimated } from '../../money/figure.ts';
import { decimalToMinor, minorToDecimal, sumMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import {
  type ParameterSet,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '../../parametre/versions.ts';
import { isCarriedBalance } from '../../text/carried-balance.ts';
import { formatTRY } from '../../text/display.ts';
import { BABS_REMOVED_FROM_PERIOD } from '../babs.ts';
import { TURET_HESAPLAR } from './accounts.ts';
import { doesNotApply, type Estimate, lacksSource } from './estimate.ts';
import { TURET_PARAMETRE_KODLARI } from './parameters.ts';

export interface CounterpartyMovement {
  accountCode: string;
  accountName: string | null;
  counterpartyCode: string | null;
  counterpartyName: string | null;
  description: string | null;
  /**
   * An ISO date. Its first seven characters are the month by which movements are grouped and which
   * is compared with the period of abolition.
   */
  txDate: string;
  debitMinor: number;
  creditMinor: number;
}

export const BABS_KALDIRILDI = 'Form Ba ve Form Bs bildirimi Eylül 2024 döneminden itibaren kaldırıldı.';
/**
 * Shortens the list of sources alone; the total and the count still take in every counterparty
 * that reaches the limit.
 */
const LISTED_SOURCES = 20;

const FORMS = {
  ba: {
    account: TURET_HESAPLAR.value.saticilar,
    side: 'creditMinor',
    what: 'Satıcı hesaplarının (320) alacak',
  },
  bs: { account: TURET_HESAPLAR.value.alicilar, side: 'debitMinor', what: 'Alıcı hesaplarının (120) borç' },
} as const;
type Form = keyof typeof FORMS;

/** What each counterparty was invoiced, the largest first. */
function counterpartyTotals(form: Form, movements: readonly CounterpartyMovement[]) {
  const { account, side } = FORMS[form];
  const totals = new Map<string, { code: string; name: string; minor: number }>();
  for (const movement of movements) {
    // The other side isn't netted: a customer debited with 2000 and credited with 800 counts with
    // 2000. Balances carried over from an earlier period are no invoices of this month.
    if (
      !movement[side] ||
      !movement.accountCode.startsWith(account) ||
      isCarriedBalance(movement.description)
    )
      continue;
    // Without a counterparty the sub-account stands for one. The name is that of its first
    // movement that counts.
    const code = movement.counterpartyCode ?? movement.accountCode;
    const total = totals.get(code) ?? {
      code,
      name: movement.counterpartyName ?? movement.accountName ?? code,
      minor: 0,
    };
    total.minor += movement[side];
    totals.set(code, total);
  }
  return [...totals.values()].sort((a, b) => b.minor - a.minor);
}

function formOf(
  form: Form,
  month: string,
  movements: readonly CounterpartyMovement[],
  set: ParameterSet,
): Estimate {
  // Both are "YYYY-MM", so that comparing text compares months; September 2024 itself is already
  // out.
  if (month >= BABS_REMOVED_FROM_PERIOD.value) return doesNotApply(BABS_KALDIRILDI);
  const version = resolveParameter(set, TURET_PARAMETRE_KODLARI.babsHaddi, `${month}-01`);
  const limit = parameterDecimal(version);
  if (!version || !limit)
    return lacksSource(
      `Ba-Bs bildirim haddi (${TURET_PARAMETRE_KODLARI.babsHaddi}) yasal parametrelerde yok.`,
    );
  // Movements are in kuruş and the limit is in lira. Reaching it is enough: at a limit of 50, 5000
  // kuruş are notified and 4999 aren't.
  const limitMinor = decimalToMinor(limit);
  const notified = counterpartyTotals(form, movements).filter(({ minor }) => minor >= limitMinor);
  if (!notified.length) return doesNotApply('sınırı aşan bildirim yok.');
  const sources = notified
    .slice(0, LISTED_SOURCES)
    .map(({ code, name, minor }) => src('hesap', code, name, { amount: minorToDecimal(minor) }));
  return {
    durum: 'tamam',
    kind: form,
    periodLabel: month,
    tutarlar: {
      toplamMinor: estimated(
        minorToDecimal(sumMinor(notified.map(({ minor }) => minor))),
        [...sources, parameterSource(version, 'Ba-Bs bildirim haddi')],
        `${FORMS[form].what} hareketi ${formatTRY(limit)} haddine ulaşan ${notified.length} karşı tarafın toplamıdır.`,
        'para',
      ),
    },
    ayrinti: { kapsam: 'ay', bildirimSayisi: notified.length },
    notlar: ['Muavindeki tutarlar KDV dahildir; formlar, bilindiği kadarıyla, KDV hariç tutarlarla verilir.'],
  };
}

/** The forms of each month in which customers or suppliers have movements. */
export const turetBaBs = (
  movements: readonly CounterpartyMovement[],
  parameters: ParameterSet,
): { ay: string; ba: Estimate; bs: Estimate }[] =>
  [...Map.groupBy(movements, ({ txDate }) => txDate.slice(0, 7))]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([ay, own]) => ({
      ay,
      ba: formOf('ba', ay, own, parameters),
      bs: formOf('bs', ay, own, parameters),
    }));
