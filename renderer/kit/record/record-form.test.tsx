/*
 * Drives record forms, drawers and reason dialogs through typed keys and clicks, and checks what
 * the user then sees and how often the save ran. Most cases mount a small loan drawer built on the
 * real submit hook, with a `save` that each test supplies, so a test decides whether a save
 * succeeds, is refused or stays pending. Pending saves are promises that the test settles by hand,
 * which lets it close or replace the form in between. Buttons, fields and dialogs are found by
 * their Turkish label or role, so those texts are part of what is tested.
 */
import { screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { useForm } from 'react-hook-form';
import { expect, test, vi } from 'vitest';
import { ZvError } from '#shared/errors/zv-error.ts';
import { MoneyInputField, SelectInputField, TextInputField } from '../form/bound-fields.tsx';
import { FormDrawer } from '../form/form-drawer.tsx';
import { RecordForm } from '../form/record-form.tsx';
import { RecordFormDrawer } from '../form/record-form-drawer.tsx';
import { RowActionsMenu } from '../table/row-actions-menu.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { FieldErrors } from './field-errors.ts';
import { ReasonDialog } from './reason-dialog.tsx';
import { useReasonAction } from './use-reason-action.tsx';
import { useRecordSubmit } from './use-record-submit.tsx';

/**
 * One session serves the tests of this file, so keyboard and pointer state carry over from call to
 * call.
 */
const user = userEvent.setup();

/**
 * Every value is a string, and '' stands for a field left empty, also for a `kind` that was not
 * chosen.
 */
interface Values {
  name: string;
  amount: string;
  kind: string;
}

interface LoanProps {
  save(values: Values): Promise<unknown>;
  onClose?(): void;
}

/**
 * Owns its open state, as a screen would, and begins open with a name filled in. `kind` is missing
 * from `fields`, so a refusal can mark only the name or the amount.
 */
function LoanDrawer({ save, onClose }: LoanProps) {
  const [open, setIsOpen] = useState(true);
  // Both ways of closing pass through here: the drawer's own `onOpenChange` and `onDone` after a
  // save. So `onClose` hears of either.
  const setOpen = (next: boolean) => {
    setIsOpen(next);
    if (!next) onClose?.();
  };
  const form = useForm<Values>({ defaultValues: { name: 'Ziraat', amount: '', kind: 'spot' } });
  const { onSubmit, conflictDialog } = useRecordSubmit({
    form,
    open,
    fields: ['name', 'amount'],
    labels: { name: 'Ad', amount: 'Tutar' },
    save,
    success: 'Kredi kaydedildi.',
    onDone: () => setOpen(false),
    // The current record in these tests has only a name, so the amount is filled with '' to give
    // the comparison both fields.
    currentToValues: ({ name }) => ({ name, amount: '' }),
  });
  return (
    <FormDrawer
      open={open}
      onOpenChange={setOpen}
      title="Kredi"
      onSubmit={onSubmit}
      submitting={form.formState.isSubmitting}
      dirty={form.formState.isDirty}
    >
      <SelectInputField
        form={form}
        name="kind"
        label="Tür"
        emptyLabel="Belirtilmedi"
        options={[{ value: 'spot', label: 'Spot' }]}
      />
      <TextInputField form={form} name="name" label="Ad" />
      <MoneyInputField form={form} name="amount" label="Tutar" currency="TRY" />
      {conflictDialog}
    </FormDrawer>
  );
}

/**
 * `getByRole` throws unless exactly one button has the name, so each press also checks that the
 * button is there.
 */
const press = (name: string) => user.click(screen.getByRole('button', { name }));

test('a double click saves once, though the drawer takes its time to close', async () => {
  // The closing animation keeps the closed drawer in the document. Without it the second press
  // would find no button, and the test could not show that a late click is ignored.
  const fading = document.createElement('style');
  fading.textContent = '[data-state="closed"] { animation-name: vanish; }';
  document.head.append(fading);
  const save = vi.fn(async () => {});
  renderInKit(<LoanDrawer save={save} />);
  await press('Kaydet');
  expect(save).toHaveBeenCalledOnce();
  await press('Kaydet');
  await user.type(screen.getByLabelText('Ad'), '{Enter}');
  // Removed before the last expectation, so that a failure there doesn't leave the style to later
  // tests.
  fading.remove();
  expect(save).toHaveBeenCalledOnce();
});

// The mocked answers are used up in order, one for each press of Kaydet. A press added or removed
// shifts every later answer.
test('every refusal of a save lands where the user can mend it, and the form keeps its values', async () => {
  const issue = (path: string) => ({ path, message: `${path} geçersiz.` });
  const save = vi
    .fn<(values: Values) => Promise<unknown>>()
    .mockRejectedValueOnce(new FieldErrors({ name: 'Adı yazın.' }))
    .mockRejectedValueOnce(new FieldErrors({ companyId: 'Şirket kapalı.' }))
    .mockRejectedValueOnce(new ZvError('DOGRULAMA', null, { issues: [issue('amount'), issue('yok')] }))
    .mockRejectedValueOnce(new ZvError('YETKI_YOK'))
    .mockRejectedValueOnce(new ZvError('SURUM_CAKISMASI', null, { current: { name: 'Deniz' } }))
    .mockResolvedValueOnce(null);
  renderInKit(<LoanDrawer save={save} />);
  // Choosing the empty option turns 'spot' into '', which the last call to `save` must still show
  // after five refusals.
  await user.click(screen.getByRole('combobox', { name: 'Tür' }));
  await user.click(screen.getByRole('option', { name: 'Belirtilmedi' }));

  await press('Kaydet');
  await screen.findByText('Adı yazın.');
  // `companyId` is not among the form's `fields`, so its message can't stand at an input and comes
  // as a notification.
  await press('Kaydet');
  await screen.findByText('Şirket kapalı.');
  // Of the two issues only `amount` has a field here; `yok` has none, and must not keep the other
  // from being marked.
  await press('Kaydet');
  await screen.findByText('amount geçersiz.');
  expect(screen.getByLabelText('Tutar (TRY)').getAttribute('aria-invalid')).toBe('true');
  await press('Kaydet');
  await screen.findByText('Bu işlem için yetkiniz yok.');

  await press('Kaydet');
  const conflict = within(await screen.findByRole('dialog', { name: 'Kayıt başka bir oturumda değişti' }));
  // The first row holds the headings. In the others the text runs together as label, attempted and
  // current: 'Ad', 'Ziraat', 'Deniz'. Both amounts are '' and show as dashes, so that row is not
  // marked as changed.
  const rows = conflict.getAllByRole('row').slice(1);
  expect(rows.map((row) => [row.textContent, row.dataset.degisti])).toEqual([
    ['AdZiraatDeniz', 'true'],
    ['Tutar——', undefined],
  ]);
  // `getAllByRole` throws when it finds nothing, so the fallback only satisfies the type of an
  // indexed read.
  await user.click(conflict.getAllByRole('button', { name: 'Kapat' })[0] ?? document.body);

  await press('Kaydet');
  await screen.findByText('Kredi kaydedildi.');
  expect(save).toHaveBeenLastCalledWith({ name: 'Ziraat', amount: '', kind: '' });
  expect(screen.queryByRole('dialog', { name: 'Kredi' })).toBeNull();
});

// With the form out of sight there is no field to mark and no place for the conflict dialog, so
// all three kinds of refusal must arrive as a notification.
test.each([
  [
    new ZvError('DOGRULAMA', 'Ad geçersiz.', { issues: [{ path: 'name', message: 'Ad geçersiz.' }] }),
    /^Ad geç/,
  ],
  [new FieldErrors({ name: 'Adı yazın.' }), /^Adı yazın/],
  [new ZvError('SURUM_CAKISMASI'), /değişti/],
])('a form that was closed while it was being saved tells of %s', async (refusal, text) => {
  // Stays pending until the test rejects it, so the drawer is surely closed before the refusal
  // comes.
  const disk = Promise.withResolvers<void>();
  renderInKit(<LoanDrawer save={() => disk.promise} />);
  await press('Kaydet');
  // Nothing was edited, so Escape closes the drawer without the question about unsaved changes.
  await user.keyboard('{Escape}');
  expect(screen.queryByRole('dialog', { name: 'Kredi' })).toBeNull();
  disk.reject(refusal);
  await screen.findByText(text);
});

/**
 * Closing sets `loan` to 0 and unmounts the drawer, so the next press of Yeni mounts a fresh one
 * with its own form. The count goes 0, 1, 0, 1.
 */
function LoanForms({ save }: LoanProps) {
  const [loan, setLoan] = useState(0);
  return (
    <>
      <button type="button" onClick={() => setLoan(loan + 1)}>
        Yeni
      </button>
      {loan > 0 && <LoanDrawer key={loan} save={save} onClose={() => setLoan(0)} />}
    </>
  );
}

// If the first save still called `onDone`, `onClose` would set `loan` to 0 and take the second
// drawer away with what was typed in it. The success message must appear all the same.
test('a save that ends late closes no other form', async () => {
  const disk = Promise.withResolvers<void>();
  renderInKit(<LoanForms save={() => disk.promise} />);
  await press('Yeni');
  await press('Kaydet');
  await user.keyboard('{Escape}');
  await press('Yeni');
  await user.type(screen.getByLabelText('Ad'), ' Bankası');
  disk.resolve();
  await screen.findByText('Kredi kaydedildi.');
  expect(screen.getByLabelText<HTMLInputElement>('Ad').value).toBe('Ziraat Bankası');
});

test('Enter saves from a field of the record, not from a search among its choices', async () => {
  const save = vi.fn();
  renderInKit(
    <RecordForm onSubmit={save} onCancel={() => {}} submitting={false} submitLabel="Kaydet">
      <input type="search" aria-label="Şirket ara" />
      <input aria-label="Ad" />
    </RecordForm>,
  );
  await user.type(screen.getByLabelText('Şirket ara'), 'Ada{Enter}');
  expect(save).not.toHaveBeenCalled();
  await user.type(screen.getByLabelText('Ad'), 'Ada{Enter}');
  expect(save).toHaveBeenCalledOnce();
});

// The two generic messages belong to `no` and `bank`. `note` is not required, and `amount` shows
// the message from `build` instead, so neither adds to the count.
test('a form that its screen refuses names every empty field at once', async () => {
  renderInKit(
    <RecordFormDrawer
      open
      onOpenChange={vi.fn()}
      title="Çek"
      initial={{ no: '', bank: '', note: '', amount: '' }}
      fields={[
        { key: 'no', label: 'Numara', kind: 'text', required: true },
        { key: 'bank', label: 'Banka', kind: 'text', required: true },
        { key: 'note', label: 'Not', kind: 'text' },
        { key: 'amount', label: 'Tutar', kind: 'money', required: true },
      ]}
      successMessage="Kaydedildi."
      build={() => ({ errors: { amount: 'Tutarı yazın.' } })}
      mutate={vi.fn()}
    />,
  );
  await press('Kaydet');
  await screen.findByText('Tutarı yazın.');
  expect(screen.getAllByText('Bu alan boş bırakılamaz.')).toHaveLength(2);
});

test('a drawer begins at its first text field, and with unsaved changes asks before it closes', async () => {
  renderInKit(<LoanDrawer save={async () => {}} />);
  // The select stands first in the drawer, yet the focus goes past it to the name.
  expect(document.activeElement).toBe(screen.getByLabelText('Ad'));
  await user.type(screen.getByLabelText('Ad'), ' Bankası');
  await user.keyboard('{Escape}');
  const question = within(screen.getByRole('alertdialog', { name: 'Kaydedilmemiş değişiklikler var' }));
  // The form has a button of this name too, so the click is looked up inside the question. It
  // keeps the drawer open and the typed text in place.
  await user.click(question.getByRole('button', { name: 'Vazgeç' }));
  expect(screen.getByLabelText<HTMLInputElement>('Ad').value).toBe('Ziraat Bankası');

  await press('Vazgeç');
  await press('Değişiklikleri bırak');
  expect(screen.queryByRole('dialog', { name: 'Kredi' })).toBeNull();
});

test('a reason is asked for, trimmed, and can not be left while the action runs; its failure is told', async () => {
  // Does nothing until `confirm` runs and puts the promise's `reject` here; the action then stays
  // pending until the test calls it.
  let fail = (_: Error) => {};
  const confirm = vi.fn(() => new Promise<void>((_, reject) => (fail = reject)));
  const change = vi.fn();
  renderInKit(
    <ReasonDialog
      open
      onOpenChange={change}
      title="Sil"
      confirmPhrase="SİL"
      confirmLabel="Kalıcı sil"
      onConfirm={confirm}
    />,
  );
  // Leaving an untouched field must not bring up its message; that waits for an attempt to
  // confirm.
  await user.tab();
  expect(screen.queryByText('Gerekçe en az 5 karakter olmalıdır.')).toBeNull();
  // Six characters with the spaces but four once trimmed, so it falls short of five. The
  // lower-case 'sil' must not pass for 'SİL'.
  await user.type(screen.getByLabelText(/^Gerekçe/), ' dört ');
  await user.type(screen.getByLabelText(/^Onay metni/), 'sil');
  await press('Kalıcı sil');
  expect(screen.getByText('Gerekçe en az 5 karakter olmalıdır.')).toBeTruthy();
  expect(screen.getByText('Onaylamak için büyük harflerle SİL yazın.')).toBeTruthy();
  expect(confirm).not.toHaveBeenCalled();

  // Typing goes on after the earlier text, so the field holds ' dört beş ' and the action gets
  // 'dört beş'.
  await user.type(screen.getByLabelText(/^Gerekçe/), 'beş ');
  await user.clear(screen.getByLabelText(/^Onay metni/));
  await user.type(screen.getByLabelText(/^Onay metni/), 'SİL{Enter}');
  expect(confirm).toHaveBeenCalledWith('dört beş');
  // The action is still pending, so Escape must do nothing here; after the failure the same key
  // closes the dialog.
  await user.keyboard('{Escape}');
  expect(change).not.toHaveBeenCalled();
  fail(new ZvError('YETKI_YOK', 'Sunucu girişi reddetti.'));
  await screen.findByText('Sunucu girişi reddetti.');
  await user.keyboard('{Escape}');
  expect(change).toHaveBeenCalledWith(false);
});

/**
 * The dialog is drawn beside the menu, not inside it, so it doesn't depend on the menu staying
 * open.
 */
function ArchiveMenu() {
  const archive = useReasonAction<string>({
    title: () => 'Arşivle',
    success: 'Arşivlendi.',
    run: async () => {},
  });
  return (
    <>
      <RowActionsMenu row="1" actions={[{ label: 'Arşivle', onSelect: archive.ask }]} />
      {archive.dialog}
    </>
  );
}

test('a dialog opened from a row menu gives the focus back to that row', async () => {
  renderInKit(<ArchiveMenu />);
  const menu = screen.getByRole('button', { name: 'Satır eylemleri' });
  await user.click(menu);
  await user.click(await screen.findByRole('menuitem'));
  await screen.findByRole('dialog', { name: 'Arşivle' });
  await user.keyboard('{Escape}');
  // The focus may come back only after the dialog has closed, hence the wait.
  await waitFor(() => expect(document.activeElement).toBe(menu));
});
