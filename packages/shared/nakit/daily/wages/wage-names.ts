// Which plans and movements are wages, and which of them an advance, by their words.
import { foldText } from '../../../text/folding.ts';
import { keywordRule } from '../../flow-class-keywords.ts';
import type { EngineCashflowItem } from '../../records/engine-records.ts';
import type { LiraMovement } from '../paid-in-lira.ts';

/** "Ücretler" and "ücret ödemesi" alone are wages, "nakliye ücretleri" are fees. */
const BARE_WAGES = /(?:^(?:haftalik )?| ve )ucretler\b|^ucret(?: odeme\w*)?$/;

export function namesWages(text: string, party: string | null = null): boolean {
  const rule = keywordRule(-1, text, party);
  return rule ? rule.flowClass === 'PERSONEL' : !party && BARE_WAGES.test(foldText(text));
}

const BONUS = /ikramiye|\bprim|tazminat|kidem|\bizin/;
const OTHER_DAYS = /avans|hafta|yevmiye/;
export const isBonus = (text: string): boolean => BONUS.test(foldText(text));
export const isBesideSalary = (text: string): boolean => isBonus(text) || OTHER_DAYS.test(foldText(text));
/** “Maaş” and “bordro” are paid by the month. */
export const isSalary = (text: string): boolean => /\b(?:maas|bordro)/.test(foldText(text));

const ADVANCE = /\bavans/;
export const namesAdvance = (text: string): boolean => ADVANCE.test(foldText(text));
/** What is advanced for errands and travels is no part of the wages. */
const FOR_ERRANDS = /\b(?:is|yol|(?:gorev|masraf|harcama|seyahat|konaklama|harcirah)\w*) avans/;

export const isAdvance = ({ text }: Pick<LiraMovement, 'text'>): boolean =>
  namesAdvance(text) && !FOR_ERRANDS.test(foldText(text));
export const isWageAdvance = (movement: Pick<LiraMovement, 'text'>): boolean =>
  isAdvance(movement) && namesWages(movement.text);

/** “Avanslar” or “Ocak avansları” are planned for several people at once. */
export const plansAdvances = ({
  title,
  counterparty,
}: Pick<EngineCashflowItem, 'title' | 'counterparty'>): boolean =>
  !counterparty &&
  isAdvance({ text: title }) &&
  /^(?:\p{L}+ )?avans\p{L}*(?: odeme\p{L}*)?$/u.test(foldText(title));
