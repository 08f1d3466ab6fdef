/*
 * Puts the result of planBulkDelete into words. With 3 deletable companies and 12 periods it
 * speaks of "3 boş şirket ve 12 dönemi"; a total of 0 drops the part about periods, and an empty
 * group drops its whole sentence.
 */
import { formatInteger } from '#shared/text/display.ts';
import type { planBulkDelete } from './deletion.ts';

/** Says which of the ticked companies will be deleted, before the user agrees. */
export function DeletionPlan({ deletable, blocked, periodTotal }: ReturnType<typeof planBulkDelete>) {
  const periods = periodTotal ? ` ve ${formatInteger(periodTotal)} dönemi` : '';
  const names = blocked.map(({ company }) => company.name).join(', ');
  return (
    <span className="grid gap-2">
      {deletable.length > 0 && (
        <span>{`${formatInteger(deletable.length)} boş şirket${periods} silinir; bu işlem geri alınamaz.`}</span>
      )}
      {names && <span>{`Bağlı kaydı olduğu için silinmeyecek: ${names}`}</span>}
    </span>
  );
}
