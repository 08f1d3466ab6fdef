/*
 * Renders the company field and, once a company is chosen, the period field, each with a button
 * that opens a dialog to add a new entry. The component holds no choice itself: a pick from a list
 * and a freshly added entry both go to the parent as an id through the same callbacks. The parent
 * then passes the matching company and periods back in.
 */
import { CalendarPlusIcon, PlusIcon } from 'lucide-react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useOpened } from '#kit/record/opened.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { useApiQuery } from '../app/api/hooks.ts';
import { NewCompanyDialog } from '../yonetim/companies/health/new-company-dialog.tsx';
import { PeriodForm } from '../yonetim/periods/period-form.tsx';

interface Props {
  companies: readonly Company[];
  /** There is no company yet, not even a closed one. */
  isFirst: boolean;
  /**
   * Undefined until a company is chosen, and also when the chosen one is no longer active; the
   * period field and its button are then not rendered.
   */
  company: Company | undefined;
  periods: readonly FiscalPeriod[];
  periodId: string | null;
  /**
   * The parent clears the chosen period on this call, because periods belong to one company.
   */
  onCompany(id: string): void;
  onPeriod(id: string): void;
}

/** Chooses the company and period whose data the wizard brings in, or adds them. */
export function CompanyStep({ companies, isFirst, company, periods, periodId, onCompany, onPeriod }: Props) {
  // Includes archived companies, which the selectable list may lack; the dialog gets an empty list
  // until this query has answered.
  const known = useApiQuery('companies.list', { includeArchived: true });
  const adding = useOpened<null>();
  // Carries the company for which the button was pressed, and the form takes it from here rather
  // than from the prop.
  const addingPeriod = useOpened<Company>();
  return (
    <div className="grid gap-5">
      <div className="grid gap-2">
        <SelectField
          label="Şirket"
          required
          value={company?.id ?? ''}
          options={companies.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={onCompany}
        />
        <ActionButton
          variant="outline"
          size="sm"
          className="justify-self-start"
          permission="create"
          module="yonetim"
          onClick={() => adding.show(null)}
        >
          <PlusIcon />
          Yeni şirket
        </ActionButton>
      </div>
      {company && (
        <div className="grid gap-2">
          <SelectField
            label="Dönem"
            required
            value={periodId ?? ''}
            options={periods.map(({ id, label }) => ({ value: id, label }))}
            onChange={onPeriod}
          />
          <ActionButton
            variant="outline"
            size="sm"
            className="justify-self-start"
            permission="create"
            module="yonetim"
            onClick={() => addingPeriod.show(company)}
          >
            <CalendarPlusIcon />
            Dönem ekle
          </ActionButton>
        </div>
      )}
      {adding.opened && (
        <NewCompanyDialog
          key={adding.opened.key}
          open={adding.opened.open}
          onOpenChange={adding.hide}
          known={known.data ?? []}
          groupRole={isFirst ? 'ana' : 'bagli'}
          onAdded={({ id }) => onCompany(id)}
        />
      )}
      {addingPeriod.opened && (
        <PeriodForm
          key={addingPeriod.opened.key}
          company={addingPeriod.opened.item}
          open={addingPeriod.opened.open}
          onOpenChange={addingPeriod.hide}
          onSaved={({ id }) => onPeriod(id)}
        />
      )}
    </div>
  );
}
