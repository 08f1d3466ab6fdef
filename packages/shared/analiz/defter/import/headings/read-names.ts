// Under which headings columns are read that figures place, and not their own names. No user types them.
import { READ_AS_COST } from '../kinds/kind-column.ts';
import { WITHIN_WAGE } from '../payroll/names.ts';

/** In the place of a heading whose amounts figures prove to be in others. */
export const WITHIN = WITHIN_WAGE;

/** In the place of a heading whose amounts are never more than the turnover, and may be in it: its user is asked. */
export const MAYBE_WITHIN = `${WITHIN}${WITHIN}`;

/** Ends the heading of what counts as income though only its user knows: he is asked. */
export const MAYBE_INCOME = `${WITHIN}${WITHIN}geliri`;

/** Ends the heading of what counts as a cost though only its user knows: he is asked. */
export const MAYBE_SPENT = `${READ_AS_COST}${WITHIN}`;
