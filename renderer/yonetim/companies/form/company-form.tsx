/*
 * Runs the form of a company card, for a new company as well as a saved one. The company in state
 * decides between create and update and supplies the id and version for the latter.
 * useRecordSubmit drives save and gives back the submit handler and the conflict dialog, while the
 * fields themselves are drawn by CompanyFields. A confirmed NACE code replaces the company in
 * state but leaves the other typed values alone.
 */
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import type { Option } from '#kit/form/option-select.tsx';
import { writtenAs } from '#kit/form/record-values.ts';
import { throwIfErrors } from '#kit/record/field-errors.ts';
import { useRecordSubmit } from '#kit/record/use-record-submit.tsx';
import { type Company, companySchema } from '#shared/contracts/sirket/companies.ts';
import { BOOK_TYPE_CODES, BOOK_TYPE_LABELS, initialBookType } from '#shared/sirket/companies/book-types.ts';
import {
  COMPANY_TYPE_CODES,
  COMPANY_TYPE_LABELS,
  GROUP_ROLE_LABELS,
  GROUP_ROLES,
  SECTOR_SCALE_LABELS,
  SECTOR_SCALES,
} from '#shared/sirket/companies/company-types.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { FormFrame } from '../../form-frame.tsx';
import { optionsOf } from '../options.ts';
import { CompanyFields } from './company-fields.tsx';
import {
  COMPANY_FIELD_LABELS,
  COMPANY_FIELDS,
  type CompanyFormValues,
  cardOf,
  defaultsOf,
} from './company-form-values.ts';
import { bookTypeError } from './new-company.ts';

/**
 * Fields that hold a code, with the labels to show for it. For a field not listed here the lookup
 * below gives undefined.
 */
const CHOICES: Readonly<Record<string, readonly Option[]>> = {
  companyType: optionsOf(COMPANY_TYPE_CODES, COMPANY_TYPE_LABELS),
  bookType: optionsOf(BOOK_TYPE_CODES, BOOK_TYPE_LABELS),
  groupRole: optionsOf(GROUP_ROLES, GROUP_ROLE_LABELS),
  sectorScale: optionsOf(SECTOR_SCALES, SECTOR_SCALE_LABELS),
};
const COMPARED = COMPANY_FIELDS.map((key) => ({ key, kind: 'text', options: CHOICES[key] }));

interface Props {
  /** null for a new company. */
  company: Company | null;
  open: boolean;
  onOpenChange(open: boolean): void;
  onSaved?(company: Company): void;
  embedded?: boolean;
}

/** The whole company card. Each opening needs a key of its own, so that it starts with the card's values. */
export function CompanyForm({ company: opened, open, onOpenChange, onSaved, embedded }: Props) {
  /** The card as the form last read it: confirming its NACE code changes its version. */
  const [company, setCompany] = useState(opened);
  // useForm takes the default values on its first render only; a later change of company doesn't
  // refill the fields.
  const form = useForm({ defaultValues: defaultsOf(company) });
  const create = useApiMutation('companies.create');
  const update = useApiMutation('companies.update');

  // A change of company type sets the book type that goes with it, replacing one chosen earlier.
  // The subscription reacts to changes, so opening a card leaves its stored book type alone. The
  // returned function ends it when the form goes away.
  useEffect(
    () =>
      form.subscribe({
        name: 'companyType',
        formState: { values: true },
        callback: ({ values }) => form.setValue('bookType', initialBookType(values.companyType)),
      }),
    [form],
  );

  // Without the new company the next save would carry the old version. Only the NACE field is
  // reset, with the confirmed code as its new default, so it no longer counts as edited and the
  // other edits stay.
  const takeConfirmedNace = (confirmed: Company) => {
    setCompany(confirmed);
    form.resetField('naceCode', { defaultValue: defaultsOf(confirmed).naceCode });
  };

  const save = async (values: CompanyFormValues) => {
    // Stops the save before any request when the book type doesn't fit the company type, with the
    // error put on that field.
    throwIfErrors({ bookType: bookTypeError(values.companyType, values.bookType) });
    const card = cardOf(values);
    // A new company has neither id nor version, and that leads to create below.
    const { id, version } = company ?? {};
    // The update sends an empty reason as null, in place of the text that the card carries.
    const saved = await (id && version
      ? update.mutateAsync({ ...card, id, version, bookTypeReason: values.bookTypeReason || null })
      : create.mutateAsync(card));
    onSaved?.(saved);
  };
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    open,
    fields: COMPANY_FIELDS,
    labels: COMPANY_FIELD_LABELS,
    save,
    success: company ? 'Şirket bilgileri güncellendi.' : 'Şirket eklendi.',
    onDone: () => onOpenChange(false),
    // The current record is parsed first and then brought into the same text form as the fields,
    // so that the two can be compared.
    currentToValues: (current) => defaultsOf(companySchema.parse(current)),
    written: (values) => writtenAs(COMPARED, values),
  });

  return (
    <>
      <FormFrame
        embedded={embedded}
        open={open}
        onOpenChange={onOpenChange}
        title={company ? company.name : 'Yeni şirket'}
        description={
          company
            ? 'Şirket kartındaki bilgiler raporlarda, sektör kıyasında ve vergi ekranlarında kullanılır.'
            : 'Kod, unvan ve tür yeterlidir; öbür bilgileri sonra da tamamlayabilirsiniz.'
        }
        width={640}
        onSubmit={onSubmit}
        submitting={form.formState.isSubmitting}
        dirty={form.formState.isDirty}
      >
        <CompanyFields form={form} company={company} onNaceConfirmed={takeConfirmedNace} />
      </FormFrame>
      {conflictDialog}
    </>
  );
}
