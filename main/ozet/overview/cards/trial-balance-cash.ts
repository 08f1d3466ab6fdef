/*
 * Reads cash and bank balances out of the companies' latest trial balances and returns them as
 * figures with their sources, or null when none can be used. The exported function chooses the
 * trial balances, then the amounts are summed from the lowest sub-accounts and wrapped with notes
 * on what limits them. Two lists run side by side: the trial balances in use, which give the
 * label, the dates and the count, and those with opening balances, which alone give the amounts.
 */
import { NO_OPENING } from '#engine/analiz/open-books.ts';
import { isParentOf } from '#shared/belge/taninma/mizan/leaf-selection.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { settledFigures } from '#shared/money/settled.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import type { TrialBalanceCash } from '#shared/ozet/overview/cards.ts';
import { formatDate } from '#shared/text/dates.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import {
  isClosedMizan,
  type LatestMizan,
  sonMizanSatirlari,
} from '../../../db/stores/analiz/trial-balance-lines.ts';
import { namedBooksLackOpening } from '../../../db/stores/belge/journal-opening.ts';
import type { OverviewView } from './view.ts';

/**
 * The prefix is used twice: it limits what the store reads and later separates cash lines from
 * bank lines.
 */
const KASA = { prefix: '100', label: '100 Kasa' };
const BANKA = { prefix: '102', label: '102 Bankalar' };

/** The balances of an account's lowest sub-accounts: their parents hold the same amounts again. */
const leafSources = ({ lines, periodEnd }: LatestMizan, prefix: string): SourceRef[] => {
  // Codes are trimmed first, because both the prefix test and the parent test compare text. The
  // list is kept whole so that each line can be held against the others.
  const own = lines
    .map((line) => ({ ...line, code: line.accountCode.trim() }))
    .filter(({ code }) => code.startsWith(prefix));
  // If 100 holds 1,000 and its children 100.01 and 100.02 hold 600 and 400, only the children stay
  // and the sum is 1,000, not 2,000. Debit minus credit makes an overdrawn account negative.
  return own
    .filter(({ code }) => !own.some((other) => isParentOf(code, other.code)))
    .map(({ code, accountName, debitBalanceMinor, creditBalanceMinor }) =>
      src('mizan', code, `${code} ${accountName}`, {
        amount: fromMinor(debitBalanceMinor - creditBalanceMinor),
        date: periodEnd,
      }),
    );
};

/**
 * No account at all gives a missing figure, because a zero would claim a known balance.
 */
function alan(sources: readonly SourceRef[], label: string): Figure {
  if (!sources.length)
    return missing(`Mizanda ${label} hesabı yok; bu tutar hesaplanmadı.`, [], [label], 'para');
  // Accounts with a zero balance are dropped from the listed sources but still prove that the
  // account exists, so the sum can be a real zero.
  return figure(
    sources.reduce((sum, { amount }) => sum.plus(amount ?? ZERO), ZERO),
    sources.filter(({ amount }) => !amount?.isZero()),
    {
      unit: 'para',
      note: 'Mizan tarihi itibarıyla bakiyedir; güncel banka bakiyesi için ekstre ya da bakiye girin.',
    },
  );
}

/** What only moved since books began without their balances is no balance. */
const UNKNOWN = missing(NO_OPENING, [], ['açılış kayıtları'], 'para');

function amountsOf(mizans: readonly LatestMizan[]): Record<'kasa' | 'banka' | 'toplam', Figure> {
  // Reached when each trial balance in use lacks its opening records.
  if (!mizans.length) return { kasa: UNKNOWN, banka: UNKNOWN, toplam: UNKNOWN };
  const kasa = mizans.flatMap((mizan) => leafSources(mizan, KASA.prefix));
  const banka = mizans.flatMap((mizan) => leafSources(mizan, BANKA.prefix));
  const both = [...kasa, ...banka];
  // Matters only when one of the two accounts is absent: the total is then withheld, though the
  // balances found are still passed along as sources.
  const lacking = kasa.length ? BANKA : KASA;
  return {
    kasa: alan(kasa, KASA.label),
    banka: alan(banka, BANKA.label),
    toplam:
      kasa.length && banka.length
        ? alan(both, '100 ve 102')
        : missing(
            `Mizanda ${lacking.label} hesabı yok; toplam hesaplanmadı (yalnız ${kasa.length ? 'kasa' : 'banka'} bakiyesi var).`,
            both,
            [lacking.label],
            'para',
          ),
  };
}

/** Cash and bank as the companies' latest trial balances have them; a company that was closed has none left. */
export function mizandanNakit(
  { ctx, companies }: OverviewView,
  balancesEntered: boolean,
): TrialBalanceCash | null {
  const ids = companies.filter(({ status }) => status === 'aktif').map(({ id }) => id);
  // Trial balances without a cash or bank line are dropped, and so are closed ones.
  const used = sonMizanSatirlari(ctx.db, ids, [KASA.prefix, BANKA.prefix]).filter(
    ({ lines, trialBalanceId }) => lines.length && !isClosedMizan(ctx.db, trialBalanceId),
  );
  const [first] = used;
  if (!first) return null;
  // Those left out here still count as companies in the label; the note tells that openings are
  // lacking.
  const whole = used.filter((mizan) => !namedBooksLackOpening(ctx.db, mizan));
  // The plain sort compares text, so it relies on dates written year first.
  const days = used.map(({ periodEnd }) => periodEnd).sort();
  const [oldest = '', newest = ''] = [days[0], days.at(-1)];
  // Empty when all dates agree, which also switches off the note about different dates.
  const span = oldest === newest ? '' : ` (${formatDate(oldest)} – ${formatDate(newest)})`;
  // Needed for the label of a single trial balance; with more, their number is shown instead.
  const name = companies.find(({ id }) => id === first.companyId)?.name ?? 'Şirket';
  return {
    ...settledFigures(
      cappedFigures(amountsOf(whole)),
      whole.length < used.length
        ? NO_OPENING
        : span && `Mizanlar farklı tarihlidir${span}; toplam tek bir günün bakiyesi değildir.`,
    ),
    rozet: balancesEntered ? 'mizandan' : 'mizandan (ekstre yok)',
    kaynakEtiketi:
      used.length > 1
        ? `${used.length} şirketin son mizanı${span}`
        : `${name} · ${first.periodLabel} · mizan tarihi ${formatDate(first.periodEnd)}`,
    sirketSayisi: used.length,
    link: { path: '/veri/saglik', search: { sekme: 'merkez' } },
  };
}
