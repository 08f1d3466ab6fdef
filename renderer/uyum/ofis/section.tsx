/*
 * Fixes the module and the wording for missing records that the office lists share, and explains
 * why a list can't take a new record yet.
 */
import type { ComponentProps } from 'react';
import { RecordSection } from '#kit/record/record-section.tsx';
import type { OfisCommon } from '#shared/contracts/takvim/ofis-views.ts';
import { OUTSIDE_PORTFOLIO } from '#shared/takvim/ofis/summary.ts';

type Props<Row> = Omit<ComponentProps<typeof RecordSection<Row>>, 'module' | 'withoutRecord'>;

/** One kind of office record. */
export const OfisSection = <Row,>(props: Props<Row>) => (
  <RecordSection {...props} module="uyum" withoutRecord="Portföyde değil" />
);

/** Why a record of a client can't be added yet. */
export const noClientReason = (view: (OfisCommon & { clients: readonly unknown[] }) | undefined) => {
  // A view that hasn't loaded and one with zero clients both fall through to a reason.
  if (view?.clients.length) return null;
  return view?.outsidePortfolio
    ? OUTSIDE_PORTFOLIO
    : 'Önce Mükellef Portföyü ekranından bir mükellef ekleyin.';
};
