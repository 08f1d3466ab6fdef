/*
 * Offers a button that opens the period form on the spot, on top of the page the user is working
 * in. A click stores the current company with a fresh key; the form is mounted from that record
 * and stays mounted when hidden, until another click replaces the key. After saving, the caller
 * receives only the new period's id.
 */
import { PlusIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useOpened } from '#kit/record/opened.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { PeriodForm } from './period-form.tsx';

/** Whoever left the wizard to add the period would lose the file that was read, or the rows that were typed. */
export function AddPeriod({
  days,
  booksYear = null,
  onAdded,
}: Pick<ComponentProps<typeof PeriodForm>, 'days' | 'booksYear'> & {
  onAdded(periodId: string): void;
}) {
  const { company } = useAppContext();
  const form = useOpened<Company>();
  // Has to stay below the hooks, which must run in the same order on every render.
  if (!company) return null;
  return (
    <div>
      <ActionButton
        variant="outline"
        size="sm"
        permission="create"
        module="yonetim"
        onClick={() => form.show(company)}
      >
        <PlusIcon />
        Dönem ekle
      </ActionButton>
      {form.opened && (
        <PeriodForm
          key={form.opened.key}
          company={form.opened.item}
          days={days}
          booksYear={booksYear}
          open={form.opened.open}
          onOpenChange={form.hide}
          onSaved={({ id }) => onAdded(id)}
        />
      )}
    </div>
  );
}
