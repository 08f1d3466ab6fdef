/*
 * Ages the open balances of a chosen ledger as one generator: standingBalances yields the entries
 * that still count, nextOpeningDoubt what the next opening says against them, and buildAging the
 * aged result. The facts returned with an aging of all can be passed back as ofAll when single
 * keys are asked later, which spares the doubt its second computation.
 */
import type { Steps } from '#shared/data/steps.ts';
import { type AgingOptions, buildAging } from '#shared/musteri/muavin/aging.ts';
import type { ChosenLedger } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { type OpeningFacts, standingBalances } from '../../db/stores/belge/standing-balances.ts';
import { customersOfCodes } from './entries.ts';
import { nextOpeningDoubt } from './next-opening.ts';

type Asked = Pick<AgingOptions, 'asOf' | 'direction' | 'accountPrefix' | 'keys'> & {
  companyId: string;
  /** The keys' older ones, which another counterparty may have since. */
  formerCodes?: readonly string[];
  /** Others' entries give the keys' claims their age. */
  needsAll?: boolean;
  /** The facts of an aging without keys. */
  ofAll?: OpeningFacts;
};

/**
 * Takes the result type out of the generator's type, so that it follows buildAging by itself.
 */
type Built = ReturnType<typeof buildAging> extends Steps<infer Result> ? Result : never;
export interface Aging extends Built {
  facts: OpeningFacts;
}

export function* agingOfLedger(
  db: Db,
  muavin: ChosenLedger,
  { companyId, formerCodes = [], needsAll = false, ofAll, ...asked }: Asked,
): Steps<Aging> {
  // Null keys read everybody, either because nobody was named or because the age depends on
  // others' entries. Former codes join the keys, and the set drops those that are in both.
  const standing = yield* standingBalances(db, muavin, {
    companyId,
    asOf: asked.asOf,
    accountPrefix: asked.accountPrefix,
    keys: asked.keys && !needsAll ? [...new Set([...asked.keys, ...formerCodes])] : null,
    customersOn: customersOfCodes(db, companyId),
    ofAll: needsAll ? undefined : ofAll,
  });
  const { ended } = standing;
  // Of some counterparties the facts of all tell it.
  const doubt = ofAll ? () => null : yield* nextOpeningDoubt(db, muavin, { ...asked, companyId });
  // Empty and null notes fall out; if none is left the result is null, not an empty string.
  const join = (...notes: (string | null)[]) => notes.filter(Boolean).join(' ') || null;
  // Where all entries are read for a few keys, only the contradictions of those keys may be told.
  // The set keeps a sentence that two keys share from appearing twice.
  const ofKeys = needsAll && ofAll && asked.keys?.map(ofAll.contradictionOf);
  const contradiction = ofKeys ? join(...new Set(ofKeys)) : join(standing.contradiction, doubt());
  // The order of the spreads matters: standing overrides the asked fields of the same name, and
  // the contradiction joined here overrides that of standing.
  return {
    ...(yield* buildAging(standing.entries, {
      ...asked,
      ...standing,
      currency: muavin.currency,
      contradiction,
    })),
    facts: { ended, contradictionOf: (code) => join(standing.contradictionOf(code), doubt(code)) },
  };
}
