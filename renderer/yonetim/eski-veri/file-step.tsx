/*
 * Lets the user pick a backup file and, if it is sealed, type its password. Picking and opening
 * are done by the hook whose result comes in as a prop; kept here are only the typed password and
 * whether the password form is showing. The form appears once the hook reports that a password is
 * needed and stays until another pick.
 */
import { type FormEvent, useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { LegacyBackupFile } from './use-legacy-backup.ts';

export function FileStep({ file }: { file: LegacyBackupFile }) {
  const { picked, problem, isOpening } = file;
  const [password, setPassword] = useState('');
  /** Once a password was asked for, a wrong one is typed anew. */
  const [sealed, setSealed] = useState(false);
  // Sets state while rendering, which React answers by rendering again at once; the check on
  // sealed keeps that from looping. The flag is needed because the problem changes with each try,
  // and the form would otherwise vanish during the next one.
  if (problem?.status === 'parola_gerekli' && !sealed) setSealed(true);
  const submit = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    if (password) file.openWith(password);
  };
  // Clears the password first, so that one typed for the former file isn't offered for the next.
  // If the file dialog is then cancelled while a password is still being asked for, the check
  // above brings the form back.
  const pick = () => {
    setPassword('');
    setSealed(false);
    file.pick();
  };
  return (
    <div className="grid max-w-xl justify-items-start gap-4">
      <p>
        Eski programda yedek alın ve oluşan <span className="whitespace-nowrap">.json</span> dosyasını seçin.
        Dosya yalnız okunur; siz onaylayana kadar hiçbir kayıt değişmez.
      </p>
      <Button variant={picked ? 'outline' : 'default'} disabled={isOpening} onClick={pick}>
        {picked ? 'Başka dosya seç…' : 'Yedek dosyasını seç…'}
      </Button>
      {picked && <p className="wrap-anywhere text-sm">{picked.fileName}</p>}
      {isOpening && (
        <p role="status" className="text-muted text-sm">
          Yedek açılıyor…
        </p>
      )}
      {problem && !isOpening && (
        <Notice tone={problem.status === 'hata' ? 'danger' : 'info'}>{problem.message}</Notice>
      )}
      {sealed && (
        <form noValidate onSubmit={submit} className="flex items-end gap-2">
          <TextField label="Yedeğin parolası" type="password" value={password} onChange={setPassword} />
          <Button type="submit" disabled={!password || isOpening}>
            Yedeği aç
          </Button>
        </form>
      )}
    </div>
  );
}
