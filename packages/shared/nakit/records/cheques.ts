import { localDateIso } from '../../dates/iso-date.ts';
import { foldText, serialKey } from '../../text/folding.ts';
import type { MoneyState } from './statuses.ts';

/** Of a folded text about a cheque or note; "takas" is their clearing, while cash is drawn ("çekim") and "ciro primi" a rebate. */
export const NAMES_PAPER = /\b(?:cek(?!il|im|is|en|ti|me|ir|ic)|sene[td]|bono|takas|iskonto|ciro(?! prim))/;

/** Whether the only number that a bank prints beside a cheque is as long as this one's, but another. */
export function namesOtherCheque(text: string, chequeNo: string): boolean {
  const folded = foldText(text);
  const [number, another] = folded.match(/\d{3,}/g) ?? [];
  const own = chequeNo.trim();
  return (
    NAMES_PAPER.test(folded) &&
    another === undefined &&
    number?.length === own.length &&
    serialKey(number) !== serialKey(own)
  );
}

export const CHEQUE_DIRECTIONS = ['alinan', 'yazilan'] as const;
export type ChequeDirection = (typeof CHEQUE_DIRECTIONS)[number];

export const CHEQUE_DIRECTION_LABELS: Readonly<Record<ChequeDirection, string>> = {
  alinan: 'Alınan çek',
  yazilan: 'Yazılan çek',
};

export const CHEQUE_STATUSES = [
  'portfoy',
  'tahsil_edildi',
  'odendi',
  'ciro_edildi',
  'karsiliksiz',
  'iade',
  'iptal',
  'arsiv',
] as const;
export type ChequeStatus = (typeof CHEQUE_STATUSES)[number];

export const CHEQUE_STATUS_LABELS: Readonly<Record<ChequeStatus, string>> = {
  portfoy: 'Portföyde',
  tahsil_edildi: 'Tahsil edildi',
  odendi: 'Ödendi',
  ciro_edildi: 'Ciro edildi',
  karsiliksiz: 'Karşılıksız',
  iade: 'İade edildi',
  iptal: 'İptal edildi',
  arsiv: 'Arşivde',
};

const MONEY_OF: Readonly<Record<ChequeStatus, MoneyState>> = {
  portfoy: 'expected',
  tahsil_edildi: 'moved',
  odendi: 'moved',
  ciro_edildi: 'ended',
  karsiliksiz: 'ended',
  iade: 'ended',
  iptal: 'none',
  arsiv: 'none',
};
export const chequeMoney = ({ status }: { status: ChequeStatus }): MoneyState => MONEY_OF[status];
/** The day on which it changed hands; where nobody wrote it down, that of its entry. */
export const givenOn = ({ issueDate, updatedAt }: { issueDate: string | null; updatedAt: string }): string =>
  issueDate ?? localDateIso(new Date(updatedAt));
/** An open cheque is still to be cashed. A bounced one isn't, though its amount is owed. */
export const isOpenCheque = (cheque: { status: ChequeStatus }): boolean => chequeMoney(cheque) === 'expected';
/** Whether it was still to be cashed at a day's end. Where its end wasn't kept, it came on its due date. */
export function wasOpenCheque(
  cheque: { status: ChequeStatus; issueDate: string | null; dueDate: string; settledOn: string | null },
  day: string,
): boolean {
  if (chequeMoney(cheque) === 'none' || (cheque.issueDate ?? '') > day) return false;
  return isOpenCheque(cheque) || (cheque.settledOn ?? cheque.dueDate) > day;
}
export const OPEN_CHEQUE_STATUSES = CHEQUE_STATUSES.filter((status) => MONEY_OF[status] === 'expected');
export const SETTLED_CHEQUE_STATUSES = CHEQUE_STATUSES.filter((status) => MONEY_OF[status] === 'moved');

export const CHEQUE_STATUSES_BY_DIRECTION: Readonly<Record<ChequeDirection, readonly ChequeStatus[]>> = {
  alinan: ['portfoy', 'tahsil_edildi', 'ciro_edildi', 'karsiliksiz', 'iade', 'arsiv'],
  yazilan: ['portfoy', 'odendi', 'iade', 'iptal', 'arsiv'],
};

/** A concluded cheque goes back to the portfolio, but these can go on: it bounces at its new holder's or at the bank that had paid for it, or is paid late. */
const NEXT_STATUSES: Readonly<Partial<Record<ChequeStatus, readonly ChequeStatus[]>>> = {
  ciro_edildi: ['portfoy', 'karsiliksiz'],
  tahsil_edildi: ['portfoy', 'karsiliksiz'],
  karsiliksiz: ['portfoy', 'tahsil_edildi', 'iade'],
};

/** The statuses that are offered for a cheque, but for the archive. */
export const nextChequeStatuses = ({
  direction,
  status,
}: {
  direction: ChequeDirection;
  status: ChequeStatus;
}): readonly ChequeStatus[] =>
  isOpenCheque({ status })
    ? CHEQUE_STATUSES_BY_DIRECTION[direction].filter((next) => next !== status && next !== 'arsiv')
    : (NEXT_STATUSES[status] ?? ['portfoy']);
