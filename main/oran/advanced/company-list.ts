// A short list of a company in one setting. Each item has a version of its own, which tells editors apart.

import { z } from 'zod';
import type { recordMetaSchema } from '#shared/contracts/fields.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { newId } from '../../db/ids.ts';
import { getSettingRow, putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';

export interface ListItem extends z.output<typeof recordMetaSchema> {
  id: string;
  status: string;
}

export interface CompanyList<Item extends ListItem> {
  /** Holds the company's id, so that the setting is deleted with it. */
  key(companyId: string): string;
  item: z.ZodType<Item>;
  /** "Sektör kaydı" */
  label: string;
}

/** A report reads without a log. */
export type ListReader = Pick<HandlerContext, 'db'> & Partial<Pick<HandlerContext, 'logger'>>;

export function readList<Item extends ListItem>(
  { db, logger }: ListReader,
  list: CompanyList<Item>,
  companyId: string,
): Item[] {
  const key = list.key(companyId);
  const row = getSettingRow(db, key);
  if (!row) return [];
  const corrupt = (warning: string, error: unknown) => {
    logger?.warn(warning, { key, version: row.version, error: String(error) });
    return new ZvError(
      'DOGRULAMA',
      'Şirketin kayıtlı listesi okunamadı. Son yedekten geri yükleyin ya da günlük dosyasını destek ekibine iletin.',
      { key },
    );
  };
  let stored: unknown;
  try {
    stored = JSON.parse(row.valueJson);
  } catch (error) {
    throw corrupt('Kayıtlı kural listesi okunamadı (bozuk JSON).', error);
  }
  const parsed = z.object({ items: z.array(list.item) }).safeParse(stored);
  if (!parsed.success) throw corrupt('Kayıtlı kural listesinin biçimi beklenen gibi değil.', parsed.error);
  return parsed.data.items;
}

/** The item as the caller last read it. */
export function assertVersion<Item extends ListItem>(
  item: Item | undefined,
  version: number,
  label: string,
): Item {
  if (!item) throw new ZvError('BULUNAMADI', `${label} bulunamadı.`);
  if (item.version !== version)
    throw new ZvError(
      'SURUM_CAKISMASI',
      `${label} başka bir oturumda değişti; listeyi yenileyip yeniden deneyin.`,
      {
        table: 'settings',
        id: item.id,
        current: item,
      },
    );
  return item;
}

export const createdStamps = ({ now, repo: { userId } }: HandlerContext) => ({
  id: newId(),
  version: 1,
  createdAt: now,
  createdBy: userId,
  updatedAt: now,
  updatedBy: userId,
});

export const changedStamps = ({ now, repo }: HandlerContext, { version }: ListItem) => ({
  version: version + 1,
  updatedAt: now,
  updatedBy: repo.userId,
});

/** Appends the item or puts it in the place of its earlier version. With a reason only its status has changed. */
export function writeItem<Item extends ListItem>(
  ctx: HandlerContext,
  list: CompanyList<Item>,
  companyId: string,
  item: Item,
  reason?: string,
): Item {
  const key = list.key(companyId);
  const items = readList(ctx, list, companyId);
  const before = items.find(({ id }) => id === item.id);
  putSetting(
    ctx.repo,
    key,
    { items: before ? items.map((one) => (one === before ? item : one)) : [...items, item] },
    { reason },
  );
  auditRecord(ctx, {
    table: 'settings',
    id: `${key}#${item.id}`,
    companyId,
    ...(reason
      ? { before: { status: before?.status }, after: { status: item.status }, reason }
      : { before, after: item }),
  });
  return item;
}
