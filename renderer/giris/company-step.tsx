/*
 * Collects the first company's details and creates it. The company type drives the form: where it
 * suggests a book type, that one is used and the field is hidden, otherwise the user must choose.
 * On success the wizard gets the name of the created company; on failure the errors go back onto
 * the form.
 */
import { useEffect } from 'react';
import { useForm } from 'react-hook-form';
import { SelectInputField, TextInputField } from '#kit/form/bound-fields.tsx';
import { applyServerErrors } from '#kit/messages/server-errors.ts';
import { Button } from '#kit/primitives/button.tsx';
import { call } from '#renderer/app/api/call.ts';
import {
  BOOK_TYPE_CODES,
  BOOK_TYPE_LABELS,
  type BookType,
  suggestedBookTypeFor,
} from '#shared/sirket/companies/book-types.ts';
import {
  COMPANY_TYPE_CODES,
  COMPANY_TYPE_LABELS,
  type CompanyType,
} from '#shared/sirket/companies/company-types.ts';
import { vknSaglamaUyarisi } from '#shared/sirket/companies/tax-number.ts';
import { AuthHeading } from './auth-layout.tsx';

interface Values {
  name: string;
  code: string;
  taxNo: string;
  companyType: CompanyType;
  /** Asked for only where the kind doesn't tell. */
  bookType: BookType | '';
}
const FIELDS = ['name', 'code', 'taxNo', 'companyType', 'bookType'] as const;
/**
 * Options are built once at load and keep the order of the code list.
 */
const BOOK_TYPES = BOOK_TYPE_CODES.map((value) => ({ value, label: BOOK_TYPE_LABELS[value] }));
const TYPES = COMPANY_TYPE_CODES.map((value) => ({ value, label: COMPANY_TYPE_LABELS[value] }));

export function CompanyStep({ onDone }: { onDone(companyName: string): void }) {
  const form = useForm<Values>({
    defaultValues: { name: '', code: '', taxNo: '', companyType: 'AS', bookType: '' },
  });
  // Watching the type renders the form again on each change, so the book type field comes and goes
  // with it.
  const usualBookType = suggestedBookTypeFor(form.watch('companyType'));
  const { isSubmitting } = form.formState;
  // Runs after mount, when the name input exists and can take the focus.
  useEffect(() => form.setFocus('name'), [form]);

  const submit = form.handleSubmit(async (values) => {
    // The suggestion wins over the form's value. A book type picked earlier stays in the form
    // after the user switches to a type with a suggestion, and must not be sent then.
    const bookType = usualBookType ?? values.bookType;
    // Stops the empty choice and narrows the type to a real BookType for the call below.
    if (!bookType) {
      form.setError('bookType', { message: 'Vergi kaydındaki defter türünü seçin.' }, { shouldFocus: true });
      return;
    }
    try {
      // Not the mutation hook: it would read the status anew, and the wizard would vanish before its last step.
      const company = await call('companies.create', { ...values, bookType });
      // Passes on the name from the answer, not the one typed.
      onDone(company.name);
    } catch (error) {
      applyServerErrors(error, form.setError, FIELDS);
    }
  });

  // The tax number warning only takes the place of the usual hint while typing; this submit
  // handler doesn't check it.
  return (
    <form noValidate aria-busy={isSubmitting} onSubmit={submit} className="grid gap-5">
      <AuthHeading title="İlk şirketinizi ekleyin">
        Kayıtlar şirkete göre tutulur. Kartın kalan bilgilerini ve diğer şirketleri sonra ekleyebilirsiniz.
      </AuthHeading>
      <div className="grid gap-x-5 gap-y-4 sm:grid-cols-2">
        <TextInputField
          form={form}
          name="name"
          label="Şirket unvanı"
          required
          maxLength={200}
          className="sm:col-span-2"
        />
        <TextInputField
          form={form}
          name="code"
          label="Kısa kod"
          required
          maxLength={20}
          hint="Listelerde unvanın yerine geçer; örneğin ADA."
        />
        <SelectInputField form={form} name="companyType" label="Şirket türü" options={TYPES} />
        {!usualBookType && (
          <SelectInputField
            form={form}
            name="bookType"
            label="Defter türü"
            required
            options={BOOK_TYPES}
            className="sm:col-span-2"
          />
        )}
        <TextInputField
          form={form}
          name="taxNo"
          label="Vergi kimlik numarası"
          hint={
            vknSaglamaUyarisi(form.watch('taxNo')) ??
            'Şahıs işletmesinde T.C. kimlik numarası. Şimdi bilmiyorsanız boş bırakın.'
          }
          className="sm:col-span-2"
        />
      </div>
      <Button type="submit" size="lg" className="justify-self-end" disabled={isSubmitting}>
        {isSubmitting ? 'Ekleniyor…' : 'Şirketi ekle'}
      </Button>
    </form>
  );
}
