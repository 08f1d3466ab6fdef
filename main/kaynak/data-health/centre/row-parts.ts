// What the rows of the data centre are made of.
import type { DugumDurumu } from '#shared/contracts/beyanname/turetme.ts';
import type { VeriMerkeziSatiri } from '#shared/contracts/kaynak/veri-merkezi.ts';
import type { Db } from '../../../db/connection.ts';
import { type DataSourceRow, listDataSources } from '../../../db/stores/kaynak/data-sources.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../../router/context.ts';

type Action = VeriMerkeziSatiri['actions'][number];
export type DerivationBlock = NonNullable<VeriMerkeziSatiri['turetme']>;

export type RowBody = Pick<VeriMerkeziSatiri, 'status' | 'detail' | 'actions' | 'turetme'> &
  Partial<Pick<VeriMerkeziSatiri, 'updatedAt' | 'sourceLabel'>>;

export interface RowContext extends Pick<HandlerContext, 'db' | 'user'>, SourceSet {
  companyId: string;
  period: FiscalPeriodRow;
  nodes: readonly DugumDurumu[];
}

export const SOURCES_SCREEN = '/veri/kaynaklar';

export const action = (
  kind: Action['kind'],
  label: string,
  route: string,
  params?: Record<string, string>,
): Action => ({
  kind,
  label,
  route,
  ...(params && { params }),
});

export const countText = (count: number, noun: string): string | null =>
  count > 0 ? `${count} ${noun}` : null;

export const joinParts = (...parts: (string | null | undefined | false)[]): string =>
  parts.filter(Boolean).join(' · ');

/** Of equal ones the first. */
export const latestBy = <Item>(items: readonly Item[], keyOf: (item: Item) => string): Item | undefined =>
  items.reduce<Item | undefined>(
    (best, item) => (best && keyOf(best) >= keyOf(item) ? best : item),
    undefined,
  );

export const blockOf = (
  { durum, metin, yenidenDene = false }: DugumDurumu,
  gerekenKaynak: string | null = null,
): DerivationBlock => ({
  durum,
  metin,
  yenidenDene,
  gerekenKaynak,
});

interface SourceSet {
  sources: DataSourceRow[];
  ready: DataSourceRow[];
  primary: DataSourceRow | undefined;
}

export function loadSources(db: Db, companyId: string): SourceSet {
  const sources = listDataSources(db, { companyId });
  const ready = sources.filter(({ status }) => status === 'hazir');
  return { sources, ready, primary: ready[0] };
}

/** Opens the source at its sync. */
export const programAction = (source: DataSourceRow | undefined, label = 'Programdan al'): Action =>
  action('program', label, SOURCES_SCREEN, source && { kaynak: source.id, detay: 'senkron' });
