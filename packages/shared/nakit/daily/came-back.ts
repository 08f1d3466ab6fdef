// Money that a bank sent back: a transfer to a wrong account, a cheque that wasn't honoured.
import { addDays } from '../../dates/iso-date.ts';
import { concernsTax } from '../../parametre/payment-title.ts';
import { foldText } from '../../text/folding.ts';
import { STATEMENT_MAX_TOLERANCE_DAYS } from '../ekstre/limits.ts';
import { namesIn } from '../ekstre/matching/named-party.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';

const SAYS_SO = /\b(?:iade|iptal|karsiliksiz)/;
const TRANSFER = /\b(?:eft|havale|fast|swift|cek|senet|taksi[dt])/;

interface SentMoney {
  companyId: string;
  bankAccountId: string | null;
  date: string;
  amountMinor: bigint;
  /** Its record was opened again: a return needn't say what it is. */
  wasReopened?: boolean;
  /** What it was for, where its record says so. */
  title?: string;
  /** The company that sent it. */
  sender?: string | undefined;
}

/** Why a bank sends money back, and how. */
const REASONS =
  /^(?:iade|iptal|karsiliksiz|hata|iban|isim|unvan|kapa|bulun|gecersiz|uyum|uyus|yanlis|eksik|red|sorgu|edil|ayni|gun|tcmb|merkez)/;
const GOODS = /\b(?:mal|urun|fatura|siparis|avans|depozito|kapora|teminat)(?:\b|[ia]|si|nin)/;
/** A single word may be a bank's. */
const TELLING_WORDS = 2;

/** A supplier who takes goods back may send just as much as a tax was. */
function isOthersRefund(text: string, sender = ''): boolean {
  const own = namesIn(sender);
  const names = namesIn(text).filter((name) => !REASONS.test(name) && !own.includes(name));
  return GOODS.test(foldText(text)) || names.length >= TELLING_WORDS;
}

/** A tax that is refunded was no transfer; but what was paid for one comes back from the tax office, also without a word of it. */
function tellsReturn(text: string, { wasReopened, title, sender }: SentMoney): boolean {
  if (wasReopened) return true;
  const saysSo = SAYS_SO.test(foldText(text));
  return title && concernsTax(title)
    ? concernsTax(text) || (saysSo && !isOthersRefund(text, sender))
    : saysSo && TRANSFER.test(foldText(text));
}

/**
 * The movements by which money came back for good: its account shows the sum the other way soon after, and says so. Of
 * several equal sums each return is one's: whom it names, else the first.
 */
export function returnsOf<Money extends SentMoney>(
  sent: readonly Money[],
  unexplained: readonly UnexplainedMovement[],
  isNamed: (money: Money, movement: UnexplainedMovement) => boolean = () => false,
): ReadonlyMap<Money, UnexplainedMovement> {
  const perhaps = sent.flatMap((money) => {
    const backs = unexplained.filter(
      ({ bankAccountId, txDate, amountMinor, standsAlone, text }) =>
        !standsAlone &&
        bankAccountId === money.bankAccountId &&
        BigInt(-amountMinor) === money.amountMinor &&
        txDate >= money.date &&
        txDate <= addDays(money.date, STATEMENT_MAX_TOLERANCE_DAYS.value) &&
        tellsReturn(text, money),
    );
    return backs.length ? [{ money, backs }] : [];
  });
  const returned = new Map<Money, UnexplainedMovement>();
  const taken = new Set<UnexplainedMovement>();
  for (const byName of [true, false])
    for (const { money, backs } of perhaps) {
      const back = backs.find((one) => !taken.has(one) && (!byName || isNamed(money, one)));
      if (!back || returned.has(money)) continue;
      returned.set(money, back);
      taken.add(back);
    }
  /** Sent anew, or twice by mistake: one of the two still pays. */
  const sentBeside = (money: Money, back: UnexplainedMovement) =>
    unexplained.filter(
      (other) =>
        other.companyId === money.companyId &&
        other.currency === back.currency &&
        BigInt(other.amountMinor) === money.amountMinor &&
        (other.txDate >= back.txDate || (other.txDate >= money.date && isNamed(money, other))),
    );
  const backsOf = new Map(perhaps.map(({ money, backs }) => [money, backs]));
  return new Map(
    [...returned].filter(([money, back]) => {
      const own = backsOf.get(money)?.filter((one) => one === back || !taken.has(one)) ?? [];
      return own.length > sentBeside(money, back).length;
    }),
  );
}
