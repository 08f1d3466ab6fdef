/*
 * Shows a short form and creates a company from it. Each change of a field recomputes the warnings
 * about similar companies and clears the errors and the user's confirmation. On submit,
 * yeniSirketGirdisi turns the form and the known codes into either errors or a request; if the
 * server refuses the code, the request is built again with that code counted as taken. Success
 * closes the dialog and hands the new company to the caller, while a failure goes to the matching
 * field or to a toast.
 */
import { useState } from 'react';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import type { Company, CompanyInput } from '#shared/contracts/sirket/companies.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import {
  COMPANY_TYPE_CODES,
  COMPANY_TYPE_LABELS,
  type GroupRole,
  NEW_COMPANY,
} from '#shared/sirket/companies/company-types.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { BOS_YENI_SIRKET, benzerSirketUyarilari, yeniSirketGirdisi } from '../form/new-company.ts';
import { optionsOf } from '../options.ts';

/** Other users' companies hold codes that this one can't see. */
const KOD_DENEME_SAYISI = 5;

const SIRKET_TURU_SECENEKLERI = optionsOf(COMPANY_TYPE_CODES, COMPANY_TYPE_LABELS);

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  /** The companies that the user can see, archived ones too. */
  known: readonly Company[];
  /**
   * Called after onOpenChange(false), with the company as the server returned it.
   */
  onAdded(company: Company): void;
  groupRole?: GroupRole;
}

/** Opens a company from its title, number and kind. Each opening needs a key of its own. */
export function NewCompanyDialog({
  open,
  onOpenChange,
  known,
  onAdded,
  groupRole = NEW_COMPANY.groupRole,
}: Props) {
  const [form, setForm] = useState(BOS_YENI_SIRKET);
  const [errors, setErrors] = useState<ReturnType<typeof yeniSirketGirdisi>['hatalar']>({});
  // The user's word that a similar company is a different one. While there are warnings, the
  // submit button stays disabled until this is true.
  const [different, setDifferent] = useState(false);
  const create = useApiMutation('companies.create');
  // Derived at each render rather than stored, so the warnings can't lag behind the form or the
  // list of companies.
  const warnings = benzerSirketUyarilari(form, known);

  const change = (fields: Partial<typeof form>) => {
    setForm({ ...form, ...fields });
    setErrors({});
    // The confirmation was given for the warnings of the earlier values, so it must not carry over
    // to new ones.
    setDifferent(false);
  };

  // Calls itself again while the server says that the code is taken. With attempts at 5 it sends
  // at most five requests. The form is the one from the render that submitted, so typing in the
  // meantime doesn't change what is retried.
  async function add(input: CompanyInput, taken: readonly string[], attempts: number): Promise<Company> {
    try {
      // The await is needed: without it a rejection would leave the function without passing
      // through the catch below.
      return await create.mutateAsync({ ...input, groupRole });
    } catch (error) {
      const codeTaken = fieldIssuesOf(error).some(({ path }) => path === 'code');
      // The list grows by the refused code at each try, so the next input is worked out with all
      // the refusals so far.
      const codes = [...taken, input.code];
      const { girdi } = yeniSirketGirdisi(form, codes);
      // Gives up on an error that isn't about the code, on a form that yields no input, and on the
      // last attempt. The caller then gets the latest error.
      if (!codeTaken || !girdi || attempts <= 1) throw error;
      return add(girdi, codes, attempts - 1);
    }
  }

  async function submit() {
    const codes = known.map(({ code }) => code);
    const { hatalar, girdi } = yeniSirketGirdisi(form, codes);
    // Set before the early return so that a form without valid input shows why nothing was sent;
    // for a valid form it clears the old messages.
    setErrors(hatalar);
    if (!girdi) return;
    try {
      const company = await add(girdi, codes, KOD_DENEME_SAYISI);
      notifySuccess(`${company.name} eklendi.`);
      onOpenChange(false);
      onAdded(company);
    } catch (error) {
      const messageOf = (field: string) => fieldIssuesOf(error).find(({ path }) => path === field)?.message;
      // The server names the fields of the request, and the form has its own names for them, so
      // each message is moved over: name to ad, taxNo to vkn, companyType to tur.
      const refused = { ad: messageOf('name'), vkn: messageOf('taxNo'), tur: messageOf('companyType') };
      setErrors(refused);
      // A failure that fits none of the three fields, such as a lost connection or a code still
      // taken after the last attempt, would otherwise go unseen.
      if (!Object.values(refused).some(Boolean)) notifyError(error);
    }
  }

  // While the request is pending, the dialog ignores attempts to close it, so its outcome still
  // finds the form there. The call to onOpenChange in submit doesn't pass through this guard.
  return (
    <Dialog open={open} onOpenChange={(next) => !create.isPending && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Yeni şirket</DialogTitle>
          <DialogDescription>Öbür bilgileri şirket kartından sonra tamamlayabilirsiniz.</DialogDescription>
        </DialogHeader>
        <form
          noValidate
          className="grid gap-4"
          onSubmit={(event) => {
            // Stops the browser from submitting the form itself, which would reload the page.
            event.preventDefault();
            void submit();
          }}
        >
          <TextField
            label="Unvan"
            required
            maxLength={200}
            value={form.ad}
            error={errors.ad}
            onChange={(ad) => change({ ad })}
          />
          <div className="grid grid-cols-2 gap-4">
            <SelectField
              label="Şirket türü"
              required
              value={form.tur}
              error={errors.tur}
              options={SIRKET_TURU_SECENEKLERI}
              onChange={(value) => change({ tur: COMPANY_TYPE_CODES.find((code) => code === value) ?? '' })}
            />
            <TextField
              label="Vergi veya T.C. kimlik no"
              value={form.vkn}
              error={errors.vkn}
              onChange={(vkn) => change({ vkn })}
            />
          </div>
          {warnings.map(
            eachText((warning, key) => (
              <Notice key={key} tone="warning">
                {warning}
              </Notice>
            )),
          )}
          {warnings.length > 0 && (
            <CheckField
              label="Bu başka bir şirket; yine de ekle"
              checked={different}
              onChange={setDifferent}
            />
          )}
          <DialogFooter>
            <Button variant="outline" disabled={create.isPending} onClick={() => onOpenChange(false)}>
              Vazgeç
            </Button>
            <Button type="submit" disabled={create.isPending || (warnings.length > 0 && !different)}>
              {create.isPending ? 'Ekleniyor…' : 'Şirketi ekle'}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
