/*
 * Edits a source's name, program, mapping profile and connection, and creates or updates the
 * record. Typed values are kept under a key made of the source's id, auth and username, while the
 * password is held only in component state. When the hook reports the entries as overtaken by a
 * newer record, the fields show what the user changed laid over that record, and his next edit
 * takes it as the new start. Listing databases and saving both convert the form as it stands at
 * that moment.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { isChanged, useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { call } from '../../../app/api/call.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { type ConnectionForm, connectionFormOf, connectionInput, namesLogin } from './connection-form.ts';
import { FieldGrid } from './field-grid.tsx';
import { LocalInstancePicker } from './instance-picker.tsx';

const AUTH_LABELS = { sql: 'SQL Server kullanıcısı', windows: 'Windows kimliği' };

/** The form starts again when another step has changed the source's login. */
export const loginKey = (source: DataSource | undefined): string =>
  `${source?.id} ${source?.auth} ${source?.username}`;

/** What the user changed since he began; the rest as it is saved now. */
const changedOnly = <Fields extends object>(typed: Fields, start: Fields, now: Fields): Fields => {
  // Each field is compared with its value at the start, not with the one saved now. If the port
  // was '1433' at the start, is typed as '1500' and is now saved as '1444', it stays '1500'. A
  // profile still '' in both typed and start isn't a change, so the profile saved meanwhile comes
  // through.
  const changed = Object.entries(typed).filter(([key, value]) =>
    isChanged(value, start[key as keyof Fields]),
  );
  return { ...now, ...Object.fromEntries(changed) };
};

interface Props {
  companyId: string;
  /** As it is saved now; none before the first save. */
  source: DataSource | undefined;
  onSaved?(source: DataSource): void;
}

/** A source's name, profile and connection. A local copy has no connection to choose. */
export function SourceForm({ companyId, source, onSaved }: Props) {
  const job = useKaynakJob();
  // Empty while loading. The select offers the profiles of the chosen program and also the one
  // already selected, so that switching the program doesn't make the current choice vanish from
  // the options.
  const profiles = useApiQuery('kaynak.profiller', {}).data ?? [];
  const [create, update] = [useApiMutation('kaynak.olustur'), useApiMutation('kaynak.guncelle')];
  // What the fields hold before any typing. An empty `profileId` stands for no profile and is
  // turned back into null on saving.
  const begun = {
    name: source?.name ?? '',
    program: source?.program ?? 'zirve',
    profileId: source?.profileId ?? '',
    connection: connectionFormOf(source),
  };
  // The login is part of the key, so entries typed for one login aren't brought up for another.
  const [kept, setKept, { begin, overtaken }] = useKeptEntries(`veri.kaynak.${loginKey(source)}`, begun, {
    version: source?.version,
  });
  // The connection is merged field by field in a pass of its own. Taken as one value, a changed
  // host would bring the whole old connection along and undo a port or login that was saved
  // meanwhile.
  const typed = overtaken
    ? {
        ...changedOnly(kept, overtaken.start, begun),
        connection: changedOnly(kept.connection, overtaken.start.connection, begun.connection),
      }
    : kept;
  // `begin` comes first: it makes the current record the start, and the edit is then stored on top
  // of the merged values. Otherwise `next` is passed on as a function, so that edits in quick
  // succession build on one another.
  function setTyped(next: (last: typeof begun) => typeof begun) {
    if (overtaken) begin(begun);
    setKept(overtaken ? next(typed) : next);
  }
  // Kept out of the stored entries, so it is gone once the form unmounts or its key changes.
  const [password, setPassword] = useState('');
  const { name, program, profileId } = typed;
  const form = { ...typed.connection, password };
  const [databases, setDatabases] = useState<readonly string[]>([]);
  // A password has to come alone: when one is present, the other fields in the same call are not
  // taken. An empty string counts as present and clears it. The instance picker uses this function
  // too and may hand over several connection fields at once.
  function change({ password: secret, ...connection }: Partial<ConnectionForm>) {
    if (secret === undefined)
      setTyped((last) => ({ ...last, connection: { ...last.connection, ...connection } }));
    else setPassword(secret);
  }
  const bound = <Key extends keyof ConnectionForm>(key: Key) => ({
    value: form[key],
    onChange: (value: ConnectionForm[Key]) => change({ [key]: value }),
  });
  // The same binding for checkboxes, which take `checked` instead of `value`.
  const check = (key: 'encrypt' | 'trustCert' | 'allowExternal') => ({
    checked: form[key],
    onChange: bound(key).onChange,
  });
  const busy = job.active || create.isPending || update.isPending;
  // A host of blanks counts as missing. The reason blocks the listing as well as the save.
  const noHost = form.host.trim() ? null : 'Önce sunucu adını yazın.';

  async function listDatabases() {
    // Uses the fields on screen, so databases can be listed before the first save; `sourceId` is
    // undefined then.
    const choice = { companyId, sourceId: source?.id, connection: connectionInput(form) };
    const listed = await job.run('vt', (jobId) => call('kaynak.veriTabanlari', { ...choice, jobId }));
    // Set before the check below, so an empty answer also turns the select back into a text field.
    // The error goes to the button's catch and becomes a message.
    setDatabases(listed.databases);
    if (!listed.databases.length) throw new ZvError('DOGRULAMA', 'Erişilebilen veri tabanı bulunamadı.');
  }

  async function saveDraft() {
    // A blank name is made from the program's label and the database, or the host if no database
    // is given. The note has no field here and is passed through, so that an update doesn't drop
    // it.
    const fields = {
      name: name.trim() || `${KAYNAK_PROGRAM_LABELS[program]} · ${form.database || form.host}`,
      program,
      profileId: profileId || null,
      note: source?.note,
      connection: connectionInput(form),
    };
    const saved = await (source
      ? update.mutateAsync({ id: source.id, version: source.version, ...fields })
      : create.mutateAsync({ companyId, ...fields }));
    // Reached only after a successful call; a failed one throws above and leaves password and
    // entries for another try.
    setPassword('');
    // After an update the typed values become the new start, so they no longer count as changes.
    // After a create, `begun` is the blank form, so the next new source doesn't open with this
    // one's entries.
    begin(source ? typed : begun);
    notifySuccess(
      saved.status === 'taslak' ? 'Kaynak kaydedildi. Şimdi bağlantıyı test edin.' : 'Kaynak kaydedildi.',
    );
    onSaved?.(saved);
  }

  // Also true with no source at all, so a new form shows the connection fields.
  const connects = source?.accessMode !== 'yedek_yerel';
  return (
    <Card title="Bağlantı bilgileri">
      <FieldGrid>
        <TextField
          label="Kaynak adı"
          value={name}
          onChange={(next) => setTyped((last) => ({ ...last, name: next }))}
          maxLength={120}
          placeholder="Boşsa program verir"
        />
        <ChoiceField
          label="Program"
          values={['zirve', 'gms', 'genel_sql']}
          labels={KAYNAK_PROGRAM_LABELS}
          value={program}
          onChange={(next) => setTyped((last) => ({ ...last, program: next }))}
        />
        <SelectField
          label="Eşleme profili"
          value={profileId}
          onChange={(next) => setTyped((last) => ({ ...last, profileId: next }))}
          emptyLabel="Keşifte eşlenecek"
          options={profiles
            .filter((profile) => profile.program === program || profile.id === profileId)
            .map((profile) => ({ value: profile.id, label: profile.name }))}
        />
      </FieldGrid>
      {connects && (
        <>
          <LocalInstancePicker host={form.host} instance={form.instance} onPick={change} />
          <FieldGrid>
            <TextField label="Sunucu" required placeholder="SUNUCU ya da 192.168.1.10" {...bound('host')} />
            <TextField label="Örnek adı" {...bound('instance')} />
            <TextField label="Port" {...bound('port')} />
          </FieldGrid>
          <FieldGrid>
            <ChoiceField label="Kimlik" values={['sql', 'windows']} labels={AUTH_LABELS} {...bound('auth')} />
            <TextField
              label="Kullanıcı adı"
              placeholder={form.auth === 'windows' ? 'Boşsa bu oturum' : ''}
              {...bound('username')}
            />
            <TextField
              label="Parola"
              type="password"
              disabled={!namesLogin(form)}
              placeholder={source?.hasSecret ? 'Kayıtlı parola kullanılır' : ''}
              {...bound('password')}
            />
          </FieldGrid>
          <FieldGrid>
            {databases.length ? (
              <SelectField
                label="Veri tabanı"
                options={databases.map((value) => ({ value, label: value }))}
                {...bound('database')}
              />
            ) : (
              <TextField label="Veri tabanı" {...bound('database')} />
            )}
            <div className="self-end">
              <ActionButton
                permission="create"
                variant="outline"
                disabled={busy}
                disabledReason={noHost}
                onClick={() => listDatabases().catch(notifyError)}
              >
                Veri tabanlarını listele
              </ActionButton>
            </div>
          </FieldGrid>
          <div className="flex flex-wrap gap-x-6 gap-y-2">
            <CheckField label="Bağlantıyı şifrele" {...check('encrypt')} />
            <CheckField label="Sunucu sertifikasına güven" {...check('trustCert')} />
            <CheckField label="Yerel ağ dışındaki adrese izin ver" {...check('allowExternal')} />
          </div>
        </>
      )}
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Veri tabanları listeleniyor" />
      <div>
        <ActionButton
          permission={source ? 'edit' : 'create'}
          disabled={busy}
          disabledReason={noHost}
          onClick={() => saveDraft().catch(notifyError)}
        >
          Kaydet
        </ActionButton>
      </div>
    </Card>
  );
}
