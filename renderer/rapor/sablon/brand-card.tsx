/*
 * Edits the brand's name, colour and footer, and manages the logo beside them. The text fields
 * show the saved settings overlaid with the user's unsaved changes, and saving sends the merged
 * result. The logo does not take part in that form: choosing or removing one runs its own request
 * at once.
 */
import type { FormEvent } from 'react';
import { TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useFieldIssues } from '#kit/messages/use-field-issues.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { BrandMark } from '#kit/page/brand-mark.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { AyarlarKart } from '#renderer/yonetim/settings/settings-card.tsx';
import type { UiSettings } from '#shared/contracts/yonetim/interface.ts';
import { DEFAULT_BRAND } from '#shared/settings/default-brand.ts';
import { ColorField } from './color-field.tsx';

export function BrandCard({ settings: { brand } }: { settings: UiSettings }) {
  // Holds only the fields that were touched. undefined means nothing was changed, which is what
  // keeps the save button disabled.
  const [changes, setChanges] = useKeptEntries<Partial<Record<keyof typeof brand, string>> | undefined>(
    'rapor.marka',
    undefined,
    { shared: true, toSave: 'rapor markası' },
  );
  // Changes are spread last so they win over the saved brand, while untouched fields keep
  // following the settings prop. With a saved name "A", no saved colour and changes of { name: "B"
  // }, the form shows "B" and the default colour.
  const values = {
    name: brand.name ?? '',
    color: brand.color ?? DEFAULT_BRAND.color,
    footer: brand.footer ?? '',
    ...changes,
  };
  const { errorOf, clear, refuse } = useFieldIssues();
  const save = useApiMutation('settings.updateBrand', {
    onError: refuse,
    // Dropping the changes lets the fields show the settings prop again and disables the button.
    // It happens only on success, so a refused save keeps what was typed.
    onSuccess() {
      setChanges(undefined);
      notifySuccess('Marka kaydedildi.');
    },
  });
  // Gives a field its value, error and handler under a single key, so an issue reported for
  // "footer" appears at the footer field.
  const bound = (key: keyof typeof values) => ({
    value: values[key],
    error: errorOf(key),
    // The earlier changes are spread first; without them, editing the colour would discard an
    // unsaved name.
    onChange: (value: string) => setChanges({ ...changes, [key]: value }),
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Old field errors go before the new attempt, so that errors seen afterwards belong to this
    // save.
    clear();
    // Sends all the fields, including untouched ones; an unset name or footer goes out as an empty
    // string.
    save.mutate(values);
  };
  return (
    <AyarlarKart
      title="Marka"
      description="Pencerenin üstünde ve her raporun başlığında görünür."
      helpTopic="rapor-marka-alt-bilgisi-ve-ornek-pdf"
    >
      <Logo />
      <form noValidate onSubmit={submit} className="grid gap-4">
        <div className="grid grid-cols-[minmax(0,1fr)_auto] gap-3">
          <TextField label="Marka adı" placeholder={DEFAULT_BRAND.name} {...bound('name')} />
          <ColorField label="Renk" {...bound('color')} />
        </div>
        <TextAreaField
          label="Rapor alt bilgisi"
          rows={2}
          hint="Adres, iletişim ya da gizlilik notu."
          {...bound('footer')}
        />
        <ActionButton
          type="submit"
          permission="manageUsers"
          disabled={!changes || save.isPending}
          className="justify-self-start"
        >
          Markayı kaydet
        </ActionButton>
      </form>
    </AyarlarKart>
  );
}

function Logo() {
  // undefined until a logo is known, which also hides the remove button.
  const dataUrl = useApiQuery('settings.getLogo', {}).data?.dataUrl;
  const upload = useApiMutation('settings.uploadLogo', {
    // An answer with a status other than "ok" is not an error, but it brings no success message
    // either.
    onSuccess: ({ status }) => status === 'ok' && notifySuccess('Logo yüklendi.'),
    onError: notifyError,
  });
  const remove = useApiMutation('settings.removeLogo', {
    onSuccess: () => notifySuccess('Logo kaldırıldı.'),
    onError: notifyError,
  });
  // Shared by both buttons, so either running request disables both and an upload cannot overlap a
  // removal. The const assertion keeps "sm" and "manageUsers" as literal types instead of plain
  // strings.
  const button = {
    size: 'sm',
    permission: 'manageUsers',
    disabled: upload.isPending || remove.isPending,
  } as const;
  return (
    <div className="flex items-center gap-3">
      <BrandMark logoDataUrl={dataUrl} size={44} />
      <p className="min-w-0 flex-1 text-muted text-sm">
        {dataUrl ? 'Logo raporlara eklenir.' : 'Logo yok. PNG ya da JPEG seçin.'}
      </p>
      <ActionButton {...button} variant="outline" onClick={() => upload.mutate({})}>
        Logo seç…
      </ActionButton>
      {dataUrl && (
        <ActionButton {...button} variant="ghost" onClick={() => remove.mutate({})}>
          Kaldır
        </ActionButton>
      )}
    </div>
  );
}
