// What the ledger and a matched record say of a bank movement's cash-flow class.

import {
  DIVIDEND,
  isDividendOwed,
  type KnownParty,
  type Lender,
  lenderKnown,
} from '../analiz/accounts/current-accounts.ts';
import { ACCRUED_INTEREST, COMPANY_CARD } from '../analiz/accounts/loan-names.ts';
import { CASH_FLOW_CLASS_LABELS, type CashFlowClassCode } from '../analiz/tablolar/cash-flow-classes.ts';
import { defined } from '../money/defined.ts';
import { formatDateTR } from '../text/dates.ts';
import { formatMoneyMinor } from '../text/display.ts';
import { foldChars } from '../text/folding.ts';
import { namesSubsidy } from '../text/grantor-names.ts';
import type { FlowClassEvidence } from './flow-class-keywords.ts';
import type { CashflowSource } from './records/statuses.ts';

const row = (flowClass: CashFlowClassCode, label: string, prefixes: string) => ({
  flowClass,
  label,
  prefixes: prefixes.split(' '),
});

/** 770 is left out: rent and charges are booked there, and their keywords tell more. */
export const FLOW_CLASS_ACCOUNT_RULES = defined(
  [
    row('MUSTERI_TAHSILAT', 'müşteri ya da satış hesabı', '120 121 340 600 601 602'),
    row('TEDARIKCI_ODEME', 'satıcı ya da stok hesabı', '150 153 159 320 321 329'),
    row('PERSONEL', 'personel hesabı', '135 196 335 372 472'),
    row('VERGI_SGK', 'vergi ve SGK hesabı', '193 360 361 368 370'),
    row('FAIZ', 'faiz hesabı', '642 660 661 780'),
    // As in the indirect method: securities are no cash (TMS 7 md. 16).
    row('YATIRIM', 'menkul kıymet ya da duran varlık hesabı', '11 24 25 26 27 294 299 645 655'),
    // What other companies pay out is income, as in the indirect method; only what one pays its own partners is financing.
    row('DIGER', 'iştirak ve bağlı ortaklık kâr payı hesabı', '640 641'),
    row('KREDI_ANAPARA', 'mali borç hesabı', '30 40'),
    // Loans within a group: those given are investments, those taken financing.
    row('YATIRIM', 'iştirak ve bağlı ortaklıktan alacak hesabı', '132 133 232 233'),
    row('KREDI_ANAPARA', 'iştirak ve bağlı ortaklığa borç hesabı', '332 333 432 433'),
    row('ORTAK', 'ortak ya da sermaye hesabı', '131 231 331 431 5'),
  ],
  'Tekdüzen Hesap Planı hesaplarının doğrudan yöntem sınıflarına dağılımı; programın kendi eşlemesidir.',
  '2026-10-21',
);

const BY_PREFIX = FLOW_CLASS_ACCOUNT_RULES.value
  .flatMap((rule) => rule.prefixes.map((prefix) => ({ prefix, rule })))
  .sort((a, b) => b.prefix.length - a.prefix.length);

export const accountDigits = (accountCode: string): string => accountCode.replace(/\D/g, '');

/** Under which the rules know partners and companies of the group, whose accounts may be among others. */
const LENDERS: Readonly<Record<Lender, string>> = { partners: '331', lent: '133', borrowed: '333' };

/** The account to whose money it belongs, whatever its own is. */
function meantAccount(accountCode: string, accountName: string, known?: KnownParty): string {
  // What a company's card has paid for stands among its loans, but is owed for goods and services.
  if (/^[34]0/.test(accountCode)) {
    const name = foldChars(accountName);
    if (COMPANY_CARD.test(name)) return '320';
    if (ACCRUED_INTEREST.test(name)) return '660';
  }
  if (isDividendOwed(accountCode, accountName)) return '641';
  // As in the indirect method, the part of a dividend that the tax office gets is the partners'.
  if (accountCode.startsWith('360') && DIVIDEND.test(foldChars(accountName))) return LENDERS.partners;
  const lender = lenderKnown(accountCode, accountName, known);
  return lender ? LENDERS[lender] : accountDigits(accountCode);
}

/** Where a grant is booked: as income, now or later, as what is still to come, or in a fund of its own (5746 md. 3/7). */
const GRANTED = /^(?:136|380|480|549|602|649|679)/;
const GRANT_RULE = row('DIGER', 'devlet ya da kurum desteği hesabı', '');

export function accountRuleOf(accountCode: string, accountName: string | null = null, known?: KnownParty) {
  if (accountName && GRANTED.test(accountDigits(accountCode)) && namesSubsidy(accountName)) return GRANT_RULE;
  const digits = meantAccount(accountCode, accountName ?? '', known);
  return BY_PREFIX.find(({ prefix }) => digits.startsWith(prefix))?.rule ?? null;
}

/** The ledger's entry on the other side of a movement. */
export interface LedgerEvidence {
  accountCode: string;
  accountName: string | null;
  txDate: string;
  amountMinor: number;
  currency: string;
  side: 'borc' | 'alacak';
  known?: KnownParty | undefined;
}

export function ledgerRule(entry: LedgerEvidence | null): FlowClassEvidence | null {
  const rule = entry && accountRuleOf(entry.accountCode, entry.accountName, entry.known);
  if (!rule) return null;
  const account = [entry.accountCode, entry.accountName].filter(Boolean).join(' ');
  const side = entry.side === 'alacak' ? 'alacak' : 'borç';
  const amount = formatMoneyMinor(entry.amountMinor, entry.currency);
  return {
    flowClass: rule.flowClass,
    source: 'muavin',
    basis: `Muavinde ${account} ${side} kaydı (${amount}, ${formatDateTR(entry.txDate)}): ${rule.label}.`,
  };
}

const CASHFLOW_SOURCE_CLASSES: Partial<Record<CashflowSource, CashFlowClassCode>> = { vergi: 'VERGI_SGK' };

export const FLOW_CLASS_RECORD_RULES = defined(
  {
    installments: 'KREDI_ANAPARA',
    products: 'KREDI_ANAPARA',
    /** A letter of credit, DBS or a company's card lends nothing: on its day the sellers are paid. */
    gayrinakdi: 'TEDARIKCI_ODEME',
    cheques: { yazilan: 'TEDARIKCI_ODEME', alinan: 'MUSTERI_TAHSILAT' },
    cashflowSources: CASHFLOW_SOURCE_CLASSES,
    cashflowKinds: { tahsilat: 'MUSTERI_TAHSILAT', odeme: 'TEDARIKCI_ODEME' },
  },
  'Eşleşen kaydın türü hareketin sınıfını gösterir; programın kendi eşlemesidir.',
  '2026-10-21',
);

/** Of a record that can't be read only the table is known. */
export interface MatchedInfo {
  table: string;
  kind: string | null;
  source: CashflowSource | null;
  title: string | null;
  counterparty?: string | null;
  /** The item stands for a payment of a TÜBİTAK or KOSGEB file, of a grant or of what goes back in instalments. */
  ofSupport?: 'hibe' | 'borc' | null;
}

/** An item's kind alone is weak evidence: a keyword says more. */
export function recordRule(matched: MatchedInfo | null, strongOnly: boolean): FlowClassEvidence | null {
  if (!matched) return null;
  const { table, kind, source, title } = matched;
  const rules = FLOW_CLASS_RECORD_RULES.value;
  const evidence = (flowClass: CashFlowClassCode, record: string, more = ''): FlowClassEvidence => ({
    flowClass,
    source: 'eslesme',
    basis: `Satır ${record} eşleşmiş${title ? ` (${title})` : ''}${more}.`,
  });
  if (table === 'products' && kind === 'gayrinakdi')
    return evidence(
      rules.gayrinakdi,
      'kart borcuna ya da gayrinakdi ürün vadesine',
      '; satıcıya ödenen mal ya da hizmet bedelidir',
    );
  if (table === 'installments' || table === 'products')
    return evidence(
      rules[table],
      table === 'installments' ? 'kredi taksidine' : 'kredi ürün vadesine',
      `; ödemenin tamamı ${CASH_FLOW_CLASS_LABELS[rules[table]]?.toLocaleLowerCase('tr')} sınıfına alındı (taksitteki faiz payı ayrıştırılmaz)`,
    );
  if (table === 'cheques')
    return kind === 'yazilan'
      ? evidence(rules.cheques.yazilan, 'yazılan çeke')
      : evidence(rules.cheques.alinan, 'alınan çeke');
  // What it was granted for tells nothing: "KOSGEB · Makine".
  if (matched.ofSupport === 'borc') return evidence('KREDI_ANAPARA', 'geri ödemeli kurum desteğine');
  if (matched.ofSupport) return evidence('DIGER', 'kurum desteğinin ödemesine');
  const ofSource = source && rules.cashflowSources[source];
  if (ofSource) return evidence(ofSource, `"${source}" kaynaklı nakit kalemine`);
  if (strongOnly || (kind !== 'tahsilat' && kind !== 'odeme')) return null;
  return evidence(
    rules.cashflowKinds[kind],
    `${kind === 'tahsilat' ? 'tahsilat' : 'ödeme'} kalemine`,
    '; açıklamada daha belirgin bir anahtar sözcük yok',
  );
}
