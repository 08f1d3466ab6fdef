import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { hesapKarsilastir } from '#shared/contracts/karar/hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../../router/context.ts';
import { calculationMapper, requireCalculation } from './records.ts';

/** For each key, in the order in which they first appear: its first entry, and every record's own. */
function aligned<Entry>(lists: readonly (readonly Entry[])[], keyOf: (entry: Entry) => string) {
  return [...Map.groupBy(lists.flat(), keyOf)].flatMap(([key, entries]) =>
    entries
      .slice(0, 1)
      .map((first) => ({ first, each: lists.map((list) => list.find((entry) => keyOf(entry) === key)) })),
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
    rows: aligned(
      records.map(({ result }) => result?.figures ?? []),
      ({ key }) => key,
    ).map(({ first, each }) => ({
      ...first,
      values: each.map((entry) => entry?.figure ?? null),
      currencies: each.map((entry) => entry?.currency ?? null),
    })),
    inputRows: aligned(
      records.map(({ result }) => result?.inputs ?? []),
      ({ label }) => label,
    ).map(({ first, each }) => ({ label: first.label, values: each.map((entry) => entry?.value ?? null) })),
  };
}
