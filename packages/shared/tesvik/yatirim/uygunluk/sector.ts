// Whether an incentive certificate can support an investment's sector.
import type { Decimal } from '../../../money/decimal.ts';
import type { InvestmentKind } from '../../veri/investment-kinds.ts';
import { type SectorCondition, supportedSectors } from '../../veri/supported-sectors.ts';
import { normalizeNace } from './facts.ts';
import type { ProgramCondition } from './programs.ts';

/**
 * A null code, amount or region means unknown. It leads to an open answer where a rule needs the
 * value, not to a refusal.
 */
export interface SectorPlan {
  naceCode: string | null;
  investmentKind: InvestmentKind;
  investment: Decimal | null;
  industrialZone: boolean;
  region: number | null;
  inIstanbul: boolean;
}

/** Whether a code lies under another one; none when it is too short to tell. */
function liesUnder(code: string, other: string): boolean | null {
  // Dots are removed so that codes compare digit by digit. Against 35.11, the code 35.11.19 gives
  // true, 35.12 gives false, and 35 gives null because it could still be completed to either.
  const [own, wanted] = [code.replaceAll('.', ''), other.replaceAll('.', '')];
  if (own.startsWith(wanted)) return true;
  return wanted.startsWith(own) ? null : false;
}

/**
 * Or with three answers: one true settles it, otherwise a null keeps it open. An empty list gives
 * false, so a condition without notCodes spares nobody.
 */
const anyOf = (answers: readonly (boolean | null)[]): boolean | null =>
  answers.includes(true) ? true : answers.includes(null) ? null : false;

/**
 * And with three answers: one false settles it even beside a null. An empty list gives true.
 */
const allOf = (answers: readonly (boolean | null)[]): boolean | null =>
  answers.includes(false) ? false : answers.includes(null) ? null : true;

export const liesUnderAny = (code: string, others: readonly string[]) =>
  anyOf(others.map((other) => liesUnder(code, other)));

function holds(condition: SectorCondition, code: string, plan: SectorPlan): boolean | null {
  const { codes, notCodes = [], kinds, atLeast, above, regions, freeRegions, open } = condition;
  const { region, investment } = plan;
  // A requirement that the condition does not name counts as met. An amount equal to the limit
  // passes atLeast but fails above, and an open condition can reach null at best, as nothing in
  // the plan can prove it.
  const met = allOf([
    !kinds || kinds.includes(plan.investmentKind),
    atLeast === undefined || (investment?.greaterThanOrEqualTo(atLeast) ?? null),
    above === undefined || (investment?.greaterThan(above) ?? null),
    !regions || (region === null ? null : regions.includes(region)),
    !condition.industrialZone || plan.industrialZone,
    !condition.outsideIstanbul || !plan.inIstanbul,
    open ? null : true,
  ]);
  const isFree = freeRegions ? (region === null ? null : freeRegions.includes(region)) : false;
  const concerns = codes ? liesUnderAny(code, codes) : true;
  // A condition is also fulfilled when it does not apply: the code is outside its codes, is among
  // notCodes, or the region is exempt. With an unmet requirement and an unknown region that might
  // be exempt, the result is null, not false.
  const spared = anyOf([concerns === null ? null : !concerns, liesUnderAny(code, notCodes), isFree]);
  return anyOf([met, spared]);
}

const ANNEX = 'Karar’ın EK-3 listesi';

/** Groups of NACE Rev.2 that Rev.2.1 has parted; tax plates still name them. */
const PARTED_GROUPS = ['62.0'];

export function sectorCondition(plan: SectorPlan): ProgramCondition {
  const code = plan.naceCode && normalizeNace(plan.naceCode);
  const because = (met: boolean | null, fail: string): ProgramCondition => ({ met, ok: '', fail });
  if (!code)
    return because(
      null,
      `Yatırımın NACE Rev.2.1 kodu bilinmiyor; teşvik belgesi yalnız ${ANNEX}ndeki sektörlere verilir.`,
    );
  if (liesUnderAny(code, PARTED_GROUPS))
    return because(
      null,
      `${code}, NACE Rev.2 kodudur; ${ANNEX} Rev.2.1 kodlarını kullanır. Faaliyetin Rev.2.1 kodunu girin.`,
    );
  const rows = supportedSectors.data.sectors.map((row) => {
    // A short code may lie under the row and still reach an exception, which leaves the row open.
    const excluded = liesUnderAny(code, row.except);
    return {
      row,
      covered: allOf([liesUnderAny(code, row.codes), excluded === null ? null : !excluded]),
    };
  });
  // The first row that surely covers the code decides; conditions of later rows are not looked at.
  const found = rows.find(({ covered }) => covered === true);
  if (!found)
    return rows.some(({ covered }) => covered === null)
      ? because(
          null,
          `${code} kodu, sektörü ${ANNEX}nde bulmak için kısa; altı haneli NACE Rev.2.1 kodunu girin.`,
        )
      : because(false, `${code} kodlu sektör ${ANNEX}nde yok; teşvik belgesiyle desteklenmez.`);
  const judged = found.row.conditions.map(({ text, ...rest }) => ({
    text,
    met: holds({ text, ...rest }, code, plan),
  }));
  const textsOf = (wanted: boolean | null) =>
    judged.filter(({ met }) => met === wanted).map(({ text }) => text);
  const [broken, undecided] = [textsOf(false), textsOf(null)];
  // Broken conditions come before undecided ones, since one failure refuses the sector whatever
  // the others turn out to be.
  if (broken.length) return because(false, `${ANNEX}ndeki şart sağlanmıyor (${code}): ${broken.join('; ')}.`);
  if (undecided.length)
    return because(null, `${ANNEX}ndeki şart doğrulanmalı (${code}): ${undecided.join('; ')}.`);
  return { met: true, ok: `${code} kodlu sektör ${ANNEX}nde; teşvik belgesiyle desteklenir.`, fail: '' };
}
