import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { hesapKarsilastir } from '#shared/contracts/karar/hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../../router/context.ts';
import { calculationMapper, requireCalculation } from './records.ts';

/**
 * For each label, in the order in which they first appear: its first entry, and every record's own. Keys won't do: the
 * first offer of one comparison is another bank's in the next. A label that a record bears twice has two rows.
 */
function aligned<Entry extends { label: string }>(lists: readonly (readonly Entry[])[]) {
  const placed = lists.map((list) =>
    list.map((entry, index) => {
      const before = list.slice(0, index).filter(({ label }) => label === entry.label).length;
      return { entry, row: `${before} ${entry.label}` };
    }),
  );
  return [...Map.groupBy(placed.flat(), ({ row }) => row)].flatMap(([row, entries]) =>
    entries.slice(0, 1).map(({ entry: first }) => ({
      first,
      each: placed.map((list) => list.find((one) => one.row === row)?.entry),
    })),
  );
}

export function compare(
  { ids }: InputOf<typeof hesapKarsilastir>,
  ctx: HandlerContext,
): ResultOf<typeof hesapKarsilastir> {
  if (new Set(ids).size < ids.length) throw new ZvError('DOGRULAMA', 'Aynı kayıt iki kez seçilmiş.');
  const records = ids
    .map((id) => requireCalculation(ctx, id, 'Seçilen kayıtlardan biri'))
    .map(calculationMapper(ctx));
  const [kind, otherKind] = new Set(records.map((record) => record.kind));
  if (!kind || otherKind)
    throw new ZvError(
      'DOGRULAMA',
      'Yalnız aynı türden hesaplar karşılaştırılabilir; farklı araçların kayıtlarını ayrı karşılaştırın.',
    );
  return {
    kind,
    records,
    rows: aligned(records.map(({ result }) => result?.figures ?? [])).map(({ first, each }) => ({
      ...first,
      values: each.map((entry) => entry?.figure ?? null),
      currencies: each.map((entry) => entry?.currency ?? null),
    })),
    inputRows: aligned(records.map(({ result }) => result?.inputs ?? [])).map(({ first, each }) => ({
      label: first.label,
      values: each.map((entry) => entry?.value ?? null),
    })),
  };
}
