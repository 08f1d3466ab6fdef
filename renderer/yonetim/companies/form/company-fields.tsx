/*
 * Lays out all the fields of the company card on a form that the parent owns. Four watched values
 * decide which hints and extra fields appear, and the saved company is what they are compared
 * with. Picking a book type in the suggestion window writes it into the form, while a NACE code
 * confirmed against the saved company is reported to the parent, because that changes the record
 * itself.
 */
import { useState } from 'react';
import { Controller, type UseFormReturn } from 'react-hook-form';
import {
  DateInputField,
  errorOf,
  fieldId,
  NumberInputField,
  SelectInputField,
  TextAreaField,
  TextInputField,
} from '#kit/form/bound-fields.tsx';
import { FormField } from '#kit/form/form-field.tsx';
import { FormSection } from '#kit/form/plain-fields.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import {
  BOOK_TYPE_CODES,
  BOOK_TYPE_LABELS,
  type BookType,
  isBalanceSheetBook,
  mustKeepBalanceSheet,
  suggestedBookTypeFor,
} from '#shared/sirket/companies/book-types.ts';
import {
  COMPANY_TYPE_CODES,
  COMPANY_TYPE_LABELS,
  type CompanyType,
  GROUP_ROLE_LABELS,
  GROUP_ROLES,
  SECTOR_SCALE_LABELS,
  SECTOR_SCALES,
} from '#shared/sirket/companies/company-types.ts';
import { vknSaglamaUyarisi } from '#shared/sirket/companies/tax-number.ts';
import { optionsOf } from '../options.ts';
import { BookTypeWindow } from './book-type-window.tsx';
import { type CompanyFormValues, COMPANY_FIELD_LABELS as LABELS } from './company-form-values.ts';
import { LevhadanNace } from './nace-from-plate.tsx';
import { NaceSecici } from './nace-picker.tsx';
import { NaceKaynagi } from './nace-source.tsx';

/**
 * The currency code serves as both value and label.
 */
const CURRENCIES = ['TRY', 'USD', 'EUR', 'GBP'].map((value) => ({ value, label: value }));

interface Props {
  form: UseFormReturn<CompanyFormValues>;
  /**
   * The saved card, or null for a new company. Fields about a change, and the NACE parts that work
   * on a saved record, are drawn only when it is there.
   */
  company: Company | null;
  /**
   * Gets the company as it stands after the confirmation; the parent must take it over before the
   * next save.
   */
  onNaceConfirmed(company: Company): void;
}

/**
 * The extra fields follow from comparing the form with the saved company. Another company type
 * brings its start date, and another book type brings the reason. The start date of the book type
 * comes only if both the old and the new one are single-entry: a change to or from a balance sheet
 * book asks for the reason alone. The source of the NACE code is shown only while the form still
 * holds the saved code, since it says nothing about one just typed.
 */
export function CompanyFields({ form, company, onNaceConfirmed }: Props) {
  // Watching draws the fields again when one of these four changes. A plain read of the values
  // would leave the hints, the locked book type and the extra fields behind what the user has
  // chosen.
  const [companyType, bookType, taxNo, naceCode] = form.watch([
    'companyType',
    'bookType',
    'taxNo',
    'naceCode',
  ]);
  // The suggestion window is mounted only while this is true, so each opening starts with empty
  // amounts.
  const [suggesting, setSuggesting] = useState(false);
  // Gives a bound field its form, name and label from a single name, so the label on screen is the
  // one in COMPANY_FIELD_LABELS. The generic keeps the literal name, and a misspelt field doesn't
  // compile.
  const field = <Name extends keyof CompanyFormValues>(name: Name) => ({ form, name, label: LABELS[name] });
  return (
    <>
      <div className="grid grid-cols-[10rem_1fr] gap-4">
        <TextInputField {...field('code')} required maxLength={20} mono />
        <TextInputField {...field('name')} required maxLength={200} />
      </div>
      <div className="grid grid-cols-2 gap-4">
        <SelectInputField
          {...field('companyType')}
          required
          options={optionsOf(COMPANY_TYPE_CODES, COMPANY_TYPE_LABELS)}
        />
        <div className="grid content-start justify-items-start gap-1 *:w-full">
          <SelectInputField
            {...field('bookType')}
            required
            disabled={mustKeepBalanceSheet(companyType)}
            hint={bookTypeHint(companyType)}
            options={optionsOf(BOOK_TYPE_CODES, BOOK_TYPE_LABELS)}
          />
          {isMeasuredByLimits(companyType) && (
            <Button variant="outline" size="sm" className="w-auto!" onClick={() => setSuggesting(true)}>
              Hadlere göre öneri al
            </Button>
          )}
        </div>
      </div>
      {suggesting && (
        <BookTypeWindow
          onOpenChange={setSuggesting}
          onChosen={(chosen) => {
            // setValue alone doesn't mark the field as edited or check it. shouldDirty makes the
            // choice count as an unsaved change, and shouldValidate checks the new value at once.
            form.setValue('bookType', chosen, { shouldDirty: true, shouldValidate: true });
            setSuggesting(false);
          }}
        />
      )}
      {company && companyType !== company.companyType && (
        <DateInputField
          {...field('companyTypeSince')}
          hint="Boşsa bu mali yılın başı; kaydı olmayan yeni şirkette tür baştan düzeltilir. Önceki dönemlerin beyannameleri eski türünde kalır; tür baştan yanlışsa daha eski bir gün yazın."
        />
      )}
      {company && bookType !== company.bookType && (
        <>
          <TextInputField
            {...field('bookTypeReason')}
            maxLength={500}
            hint="Şirkette mizan, analiz ya da defter kaydı varsa gerekir; denetim izine kaydedilir."
          />
          {keepsSingleEntry(company.bookType) && keepsSingleEntry(bookType) && (
            <DateInputField
              {...field('bookTypeSince')}
              hint="Boşsa bu mali yılın başı. Önceki yıllar eski türünde kalır; onların türü de yanlışsa daha eski bir gün yazın."
            />
          )}
        </>
      )}
      <div className="grid grid-cols-2 gap-4">
        <TextInputField
          {...field('taxNo')}
          hint={vknSaglamaUyarisi(taxNo) ?? 'Vergi kimlik no 10, T.C. kimlik no 11 rakamdır.'}
        />
        <TextInputField {...field('taxOffice')} maxLength={100} />
      </div>
      <FormField label={LABELS.naceCode} htmlFor={fieldId('naceCode')} error={errorOf(form, 'naceCode')}>
        <Controller
          control={form.control}
          name="naceCode"
          render={({ field: { value, onChange, onBlur }, fieldState: { invalid } }) => (
            <NaceSecici
              id={fieldId('naceCode')}
              value={value}
              onChange={onChange}
              onBlur={onBlur}
              invalid={invalid}
            />
          )}
        />
      </FormField>
      {company && company.naceCode === naceCode && (
        <NaceKaynagi company={company} onConfirmed={onNaceConfirmed} />
      )}
      {company && <LevhadanNace company={company} onConfirmed={onNaceConfirmed} />}
      <FormSection title="İletişim ve sicil">
        <TextAreaField {...field('address')} rows={2} />
        <div className="grid grid-cols-[1fr_1fr_7rem] gap-4">
          <TextInputField {...field('district')} maxLength={100} />
          <TextInputField {...field('city')} maxLength={100} />
          <TextInputField {...field('postalCode')} maxLength={10} />
        </div>
        <div className="grid grid-cols-2 gap-4">
          <TextInputField {...field('phone')} maxLength={40} />
          <TextInputField {...field('email')} maxLength={200} />
          <TextInputField {...field('website')} maxLength={200} />
          <TextInputField {...field('contactPerson')} maxLength={100} />
          <TextInputField {...field('tradeRegistryNo')} maxLength={40} />
          <TextInputField {...field('mersisNo')} />
        </div>
      </FormSection>
      <FormSection title="Sınıflama ve görünüm">
        <div className="grid grid-cols-2 gap-4">
          <SelectInputField {...field('groupRole')} options={optionsOf(GROUP_ROLES, GROUP_ROLE_LABELS)} />
          <SelectInputField
            {...field('sectorScale')}
            emptyLabel="Belirtilmedi"
            options={optionsOf(SECTOR_SCALES, SECTOR_SCALE_LABELS)}
          />
          <SelectInputField {...field('defaultCurrency')} options={CURRENCIES} />
          <NumberInputField {...field('sortOrder')} min={0} hint="Küçük olan listelerde önce gelir." />
        </div>
        <TextInputField {...field('brandColor')} maxLength={7} placeholder="#1F6FEB" mono />
        <TextAreaField {...field('note')} rows={3} />
      </FormSection>
    </>
  );
}

/** Between a single-entry book and balance sheets, a year's own records tell how it was kept. */
const keepsSingleEntry = (bookType: BookType | '') => bookType !== '' && !isBalanceSheetBook(bookType);

/** A profession and a commercial company keep their kind of books whatever their turnover. */
const isMeasuredByLimits = (companyType: CompanyType) =>
  !mustKeepBalanceSheet(companyType) && companyType !== 'SERBEST_MESLEK';

/**
 * The order matters: a type bound to balance sheets gets the rule itself, as its select is locked
 * and a suggestion would make no sense there. Other types get their suggested book type, and those
 * without one are sent to the tax registration.
 */
function bookTypeHint(companyType: CompanyType): string {
  if (mustKeepBalanceSheet(companyType)) return 'Ticaret şirketleri bilanço esasına göre defter tutar.';
  const suggested = suggestedBookTypeFor(companyType);
  return suggested
    ? `Bu türde öneri: ${BOOK_TYPE_LABELS[suggested]}.`
    : 'Vergi kaydındaki defter türünü seçin.';
}
