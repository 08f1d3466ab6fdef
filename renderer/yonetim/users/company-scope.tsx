/*
 * Edits which companies a user may see, writing straight into the surrounding user form. The role
 * decides first: an owner gets a sentence and no fields. Otherwise the choice for all companies
 * hides the list, and without it single companies are ticked, with a search that narrows only what
 * is drawn.
 */
import { useState } from 'react';
import type { UseFormReturn } from 'react-hook-form';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { errorOf } from '#kit/form/bound-fields.tsx';
import { FormField } from '#kit/form/form-field.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { formatInteger } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { UserFormValues } from './user-form-values.ts';

/** A list that is longer gets a search. */
const SHORT_LIST = 8;

/** The companies that a user sees: all, or those ticked. */
export function CompanyScope({ form }: { form: UseFormReturn<UserFormValues> }) {
  const { user: actor } = useAuth();
  const [search, setSearch] = useState('');
  // Archived companies are asked for too, so that one already ticked still has a row where it can
  // be seen and unticked.
  const { data: companies = [] } = useApiQuery('companies.list', { includeArchived: true });
  const [role, allCompanies, companyIds] = form.watch(['role', 'allCompanies', 'companyIds']);
  if (role === 'sahip') return <p className="text-muted text-sm">Sahip bütün şirketleri görür.</p>;

  // setValue does not mark a field as changed by itself; shouldDirty makes the form notice the new
  // ticks.
  const choose = (ids: string[]) => form.setValue('companyIds', ids, { shouldDirty: true });
  // Both sides are folded alike before comparing. An empty search is contained in every text, so
  // it leaves the full list.
  const found = companies.filter(({ code, name }) =>
    foldChars(`${code} ${name}`).includes(foldChars(search)),
  );
  // Ticks are added to or taken from companyIds, not from the rows found: with a, b and c ticked
  // and only b in sight, unticking b leaves a and c. The search box depends on the full count, 9
  // or more, so it does not vanish as the matches shrink.
  return (
    <>
      <CheckField
        label="Tüm şirketleri görsün; sonradan eklenenler de açılır"
        checked={allCompanies}
        disabled={!actor?.allCompanies}
        onChange={(all) => form.setValue('allCompanies', all, { shouldDirty: true })}
      />
      {!allCompanies && (
        <FormField
          label="Göreceği şirketler"
          error={errorOf(form, 'companyIds')}
          hint={
            search &&
            `${formatInteger(companyIds.length)} şirket seçili; aramanın gizledikleri de seçili kalır.`
          }
        >
          {companies.length > SHORT_LIST && (
            <Input
              type="search"
              aria-label="Şirket ara"
              placeholder="Şirket ara"
              value={search}
              onChange={(event) => setSearch(event.target.value)}
            />
          )}
          <ul className="grid max-h-56 gap-2 overflow-y-auto rounded-md border p-3">
            {found.map(({ id, code, name }) => (
              <li key={id}>
                <CheckField
                  label={`${code} · ${name}`}
                  checked={companyIds.includes(id)}
                  onChange={(checked) =>
                    choose(checked ? [...companyIds, id] : companyIds.filter((other) => other !== id))
                  }
                />
              </li>
            ))}
          </ul>
        </FormField>
      )}
    </>
  );
}
