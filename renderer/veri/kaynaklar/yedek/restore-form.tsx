/*
 * Restores the backup of one session as a read-only copy, either local ('yerel') or as a separate
 * database on a server ('ornek'). The fields write to local state; a click on the button gathers
 * that state into one order, runs it as the job 'geriyukle' and hands the result to onRestored.
 * Server fields are shown and sent in 'ornek' mode alone: switching back to 'yerel' keeps what was
 * typed but leaves it out of the order. A failure ends in an error toast, and the form resets
 * nothing.
 */
import { useState } from 'react';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { type BackupSessionView, INSTANCE_COPY_CONFIRM } from '#shared/contracts/kaynak/yedek.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import { READER_LOGIN } from '#shared/kaynak/sql/admin-guard.ts';
import { backupBaseName } from '#shared/kaynak/yedek/base-name.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { LoginFields, loginOf, type TypedLogin, WINDOWS_LOGIN } from '../okuyucu/login-fields.tsx';
import type { KaynakJob } from '../use-kaynak-job.ts';
import { COPY_MODE_LABELS } from './copies-table.tsx';
import { ProgramField } from './picked-file.tsx';

export type Restored = OperationOutput<'kaynak.yedekGeriYukle'>;

interface Props {
  companyId: string;
  session: BackupSessionView;
  job: KaynakJob;
  onRestored(restored: Restored): void;
}

const FIELDS = 'grid grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] gap-3';

export function RestoreForm({ companyId, session, job, onRestored }: Props) {
  // The slice matches the field's maxLength, which limits typing but does not shorten a value that
  // is already there. The state takes the file name on the first render, so a later change of the
  // session prop does not rename the copy.
  const [name, setName] = useState(backupBaseName(session.fileName).slice(0, 120));
  const [mode, setMode] = useState<'yerel' | 'ornek'>('yerel');
  const [program, setProgram] = useState<AccountingProgram>('zirve');
  // Empty stands for a new source. That is also when the program has to be asked for, so choosing
  // an existing source hides the program field.
  const [sourceId, setSourceId] = useState('');
  const [host, setHost] = useState('localhost');
  const [instance, setInstance] = useState('');
  const [reader, setReader] = useState<TypedLogin>({ auth: 'sql', username: READER_LOGIN, password: '' });
  const [admin, setAdmin] = useState(WINDOWS_LOGIN);
  const [confirm, setConfirm] = useState('');
  const { mutateAsync } = useApiMutation('kaynak.yedekGeriYukle');
  const { data: sources = [] } = useApiQuery('kaynak.liste', { companyId });
  // Sources with the access mode 'canli' are not offered for a copy. Until the list has loaded
  // this is empty, and the choice of a source stays hidden.
  const ofCopies = sources.filter(({ kind, accessMode }) => kind === 'sql' && accessMode !== 'canli');

  async function restore() {
    const server = { host, instance, ...loginOf(reader), encrypt: true, trustCert: true };
    // In 'yerel' mode this is false, and spreading false into the order adds nothing, so neither
    // server details nor logins nor the confirmation leave the form.
    const onServer = mode === 'ornek' && { server, admin: loginOf(admin), confirm };
    // The empty source choice becomes null here. The program goes along even when its field is
    // hidden, with the value it last had.
    const order = {
      companyId,
      token: session.token,
      mode,
      name,
      program,
      sourceId: sourceId || null,
      ...onServer,
    };
    // The job supplies the id under which the operation runs. When it rejects, the two steps below
    // are skipped and the button's catch shows the error, so onRestored hears of finished restores
    // alone.
    const restored = await job.run('geriyukle', (jobId) => mutateAsync({ ...order, jobId }));
    notifySuccess(`Yedek salt okunur kopya olarak geri yüklendi: ${restored.backup.databaseName}.`);
    onRestored(restored);
  }

  return (
    <div className="grid gap-3">
      <div className={FIELDS}>
        <TextField label="Kopyanın adı" required maxLength={120} value={name} onChange={setName} />
        <ChoiceField
          label="Kopyanın yeri"
          values={['yerel', 'ornek']}
          labels={COPY_MODE_LABELS}
          value={mode}
          onChange={setMode}
        />
        {ofCopies.length > 0 && (
          <SelectField
            label="Kopyayı okuyacak kaynak"
            emptyLabel="Yeni kaynak"
            value={sourceId}
            onChange={setSourceId}
            options={ofCopies.map((source) => ({ value: source.id, label: source.name }))}
          />
        )}
        {!sourceId && <ProgramField value={program} onChange={setProgram} />}
      </div>
      {mode === 'ornek' && (
        <>
          <Notice>
            Sunucuda ayrı, salt okunur bir veri tabanı açılır; programın kendi veri tabanlarına dokunulmaz.
            Sunucu .bak dosyasını aynı yoldan okuyabilmeli ve {READER_LOGIN} girişi sunucuda açılmış
            olmalıdır. Yönetici kimliği (dbcreator) saklanmaz.
          </Notice>
          <div className={FIELDS}>
            <TextField label="Sunucu" required value={host} onChange={setHost} />
            <TextField label="Örnek adı" value={instance} onChange={setInstance} />
            <TextField
              label={`Onay (${INSTANCE_COPY_CONFIRM} yazın)`}
              required
              maxLength={40}
              value={confirm}
              onChange={setConfirm}
            />
          </div>
          <LoginFields whose="Okuyucu" value={reader} onChange={setReader} />
          <LoginFields whose="Yönetici" value={admin} onChange={setAdmin} />
        </>
      )}
      <div>
        <ActionButton
          permission="import"
          module="analiz"
          disabled={job.active}
          onClick={() => restore().catch(notifyError)}
        >
          Geri yükle
        </ActionButton>
      </div>
    </div>
  );
}
