/*
 * Shows what a factory reset would delete and keep, and collects the backup choice, the password
 * and the confirmation text. It holds no state: the owner keeps the form object, and each input
 * sends back a full copy with its own field changed. The owner also supplies the preview, the
 * obstacle, the busy text and the result, and these decide what is shown. The reset itself runs in
 * the owner's callback.
 */
import type { ReactNode } from 'react';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { FormField } from '#kit/form/form-field.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { Button } from '#kit/primitives/button.tsx';
import { DialogFooter } from '#kit/primitives/dialog.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { formatInteger } from '#shared/text/display.ts';
import { bulutUyarilari, FABRIKA_SIFIRLA_ONAY_METNI } from '#shared/yonetim/factory-reset/confirmation.ts';
import { SwitchRow } from '../switch-row.tsx';
import { boyutMetni, type SifirlaFormu, type SifirlaOnizlemesi, type SifirlaSonucu } from './form-state.ts';

interface Props {
  /**
   * Prefix for the input ids, which ties each label to its input.
   */
  idOnEk: string;
  /**
   * Undefined while the preview is still being worked out.
   */
  onizleme: SifirlaOnizlemesi | undefined;
  onizlemeHatasi: string | null;
  form: SifirlaFormu;
  onChange(form: SifirlaFormu): void;
  onKlasorSec(): void;
  /** Why the reset can't be started yet. */
  engel: string | null;
  /**
   * Text of the step under way, or null at rest. While it is set both footer buttons are disabled,
   * it replaces the obstacle text, and an earlier start error is hidden.
   */
  mesgul: string | null;
  baslatHatasi: string | null;
  /**
   * Once present, the form gives way to the closing message.
   */
  sonuc: SifirlaSonucu | undefined;
  onVazgec(): void;
  onSifirla(): void;
}

/**
 * The order of the early returns matters: a preview error comes first, then the wait for the
 * preview, then the result, and the form last. The form can therefore rely on having a preview.
 */
export function FabrikaSifirlaOnayFormu(props: Props) {
  const { onizleme, onizlemeHatasi, idOnEk, form, onChange, engel, mesgul, baslatHatasi, sonuc } = props;
  if (onizlemeHatasi) return <Notice tone="danger">{onizlemeHatasi}</Notice>;
  if (!onizleme)
    return (
      <p role="status" className="text-muted">
        Silinecekler hesaplanıyor…
      </p>
    );
  if (sonuc) return <Started sonuc={sonuc} />;
  return (
    <form
      noValidate
      aria-busy={mesgul !== null}
      className="grid gap-5"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself and reloading the page.
        event.preventDefault();
        props.onSifirla();
      }}
    >
      <Section title="Silinecekler">
        <p className="text-muted text-sm">
          Veri klasöründe {formatInteger(onizleme.dosyaSayisi)} dosya var ({boyutMetni(onizleme.boyutBayt)}).
        </p>
        <Items items={onizleme.silinecekler} />
      </Section>
      <Section title="Silinmeyecekler">
        <Items items={onizleme.silinmeyecekler} />
        {onizleme.taninmayanOgeler.length > 0 && <Items items={onizleme.taninmayanOgeler} />}
      </Section>
      <Section title="Yedek">
        <BackupChoice {...props} onizleme={onizleme} />
      </Section>
      <div className="grid gap-4 sm:grid-cols-2">
        <FormField label="Mevcut parolanız" htmlFor={`${idOnEk}-parola`} required>
          <Input
            id={`${idOnEk}-parola`}
            type="password"
            autoComplete="current-password"
            value={form.parola}
            onChange={(event) => onChange({ ...form, parola: event.target.value })}
          />
        </FormField>
        <FormField label={`Onay metni (${FABRIKA_SIFIRLA_ONAY_METNI})`} htmlFor={`${idOnEk}-onay`} required>
          <Input
            id={`${idOnEk}-onay`}
            autoComplete="off"
            spellCheck={false}
            value={form.onay}
            onChange={(event) => onChange({ ...form, onay: event.target.value })}
          />
        </FormField>
      </div>
      {baslatHatasi && !mesgul && <Notice tone="danger">{baslatHatasi}</Notice>}
      <DialogFooter className="items-center">
        <p role="status" className="mr-auto min-w-0 flex-1 basis-60 text-muted text-sm">
          {mesgul ?? engel}
        </p>
        <Button variant="outline" disabled={mesgul !== null} onClick={props.onVazgec}>
          Vazgeç
        </Button>
        <Button type="submit" variant="destructive" disabled={engel !== null || mesgul !== null}>
          Sıfırla
        </Button>
      </DialogFooter>
    </form>
  );
}

/**
 * Takes the preview as a required prop. The caller passes it again after spreading its own props,
 * because the check for undefined narrowed the local variable and not the props object. The folder
 * line names the chosen folder, or the preview's default if none was chosen.
 */
function BackupChoice({
  idOnEk,
  onizleme,
  form,
  onChange,
  onKlasorSec,
}: Props & { onizleme: SifirlaOnizlemesi }) {
  // Worked out again on each render from the current choices and the preview. With no warnings the
  // consent box isn't shown, so consent can be given only while there is something to read.
  const warnings = bulutUyarilari(form, onizleme);
  return (
    <div className="grid gap-3">
      <SwitchRow
        id={`${idOnEk}-yedek`}
        label="Sıfırlamadan önce tam yedek al"
        description="Yedek şifresiz, düz dosyalardan oluşur; geri koymanın yolu içindeki OKUBENI dosyasında yazar."
        checked={form.yedekAl}
        onChange={(yedekAl) => onChange({ ...form, yedekAl, bulutOnay: false })}
      />
      {form.yedekAl ? (
        <div className="flex flex-wrap items-center gap-2">
          <p className="min-w-0 flex-1 basis-60 text-sm wrap-anywhere">
            {form.yedekKlasoru ? `${form.yedekKlasoru} içinde yeni bir klasör` : onizleme.varsayilanYedek}
          </p>
          <Button variant="outline" size="sm" onClick={onKlasorSec}>
            Başka klasör seç…
          </Button>
        </div>
      ) : (
        <Notice tone="warning">Yedek almazsanız silinen veriler hiçbir yoldan geri gelmez.</Notice>
      )}
      {warnings.length > 0 && (
        <Notice tone="warning">
          {warnings.join(' ')}
          <CheckField
            label="Okudum, devam edilsin"
            className="mt-2"
            checked={form.bulutOnay}
            onChange={(bulutOnay) => onChange({ ...form, bulutOnay })}
          />
        </Notice>
      )}
    </div>
  );
}

/**
 * Without a backup path the line about the backup is left out and the message stands alone.
 */
const Started = ({ sonuc: { yedekYolu, mesaj } }: { sonuc: SifirlaSonucu }) => (
  <div role="status" className="grid gap-2">
    <p className="font-medium">{mesaj}</p>
    {yedekYolu && <p className="wrap-anywhere">Yedeğiniz: {yedekYolu}</p>}
  </div>
);

/**
 * Gives the three lists of the form a common heading and spacing.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-1.5">
    <h3 className="font-semibold">{title}</h3>
    {children}
  </section>
);

/**
 * Plain strings carry no id, so the keys come from eachText. Long paths may break anywhere, which
 * keeps them inside the dialog.
 */
const Items = ({ items }: { items: readonly string[] }) => (
  <ul className="grid list-disc gap-1 pl-5 text-sm wrap-anywhere">
    {items.map(eachText((item, key) => <li key={key}>{item}</li>))}
  </ul>
);
