/*
 * Turns the overview summary into the input of the page header's strip. dayOf picks the lines, and
 * withTarget gives them targets.
 */
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { CardLink } from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { dayOf } from '#shared/ozet/overview/day.ts';
import { hasScreen } from '../app/routes/registry.ts';

/**
 * Swaps link for hedef. A line whose link is null or leads to no registered screen keeps its text
 * and gets no target.
 */
const withTarget = <Line extends { link: CardLink | null }>({ link, ...line }: Line) => ({
  ...line,
  ...(link &&
    hasScreen(link.path) && { hedef: { rota: link.path, ...(link.search && { arama: link.search }) } }),
});

export function overviewStrip(ozet: OverviewSummary): OzetGirdisi {
  const { neOluyor, dikkat, bekliyor } = dayOf(ozet);
  return { neOluyor: [neOluyor], dikkat: dikkat.map(withTarget), bekliyor: bekliyor.map(withTarget) };
}
