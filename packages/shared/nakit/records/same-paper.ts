/*
 * Finds open cheques and notes that look like one paper entered as two records, and words the
 * warning for such a pair. Closed papers are dropped first; repeatedIn then compares the rest by a
 * key that holds the normalised number, and paperDoubt takes one of the pairs it returns.
 */
import { type Repeated, repeatedIn } from '../../data/repeated.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { mayBeSameParty } from '../../text/party-key.ts';
import { isOpenCheque } from './cheques.ts';
import type { EngineCheque } from './engine-records.ts';
import { chequeTitle } from './sources.ts';

type Paper = Pick<
  EngineCheque,
  'companyId' | 'direction' | 'chequeNo' | 'currency' | 'dueDate' | 'counterparty' | 'isNote' | 'status'
> & { amountMinor: number | bigint };

/** "S-001" and "S1" are one number. */
const paperKey = ({ chequeNo }: Paper) =>
  foldText(chequeNo)
    .replaceAll(' ', '')
    .replace(/(?<!\d)0+(?=\d)/g, '');

/** Open cheques and notes whose number two people have written in two ways. */
export const papersEnteredTwice = <Row extends Paper>(papers: readonly Row[]): Repeated<Row>[] =>
  repeatedIn<Row>(papers.filter(isOpenCheque), {
    // Leading zeros are gone from the number, so "0010" and "10" share a key while "100" keeps its
    // own. Company, direction and currency must match exactly.
    keyOf: (paper) => [paper.companyId, paper.direction, paper.currency, paperKey(paper)].join(':'),
    dayOf: ({ dueDate }) => dueDate,
    amountsOf: ({ amountMinor }) => [amountMinor],
    // A cheque and a note may bear the same number and still be two papers.
    isSame: (a, b) => a.isNote === b.isNote && mayBeSameParty(a.counterparty, b.counterparty),
  });

export const paperDoubt = ({ first, row }: Repeated<Paper>): string =>
  `${chequeTitle(row)}: “${chequeTitle(first)}” ile aynı numara, tutar ve vadededir (${formatMoneyMinor(row.amountMinor, row.currency)}). Aynı ${row.isNote ? 'senet' : 'çek'} iki kez girildiyse iki kez sayılır; birini arşive alın. Ayrıysa ikisine de karşı tarafı yazın.`;
