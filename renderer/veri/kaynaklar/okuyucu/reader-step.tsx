/*
 * Gets the read-only login's password to the sources in one of three ways: a job creates the login
 * under the Windows identity, the same job does so under an SQL Server administrator, or the user
 * types the password of a login that exists. All three run through `attempt`, which shares one
 * busy flag and one failure among them and passes the resulting sources to the host. A script for
 * others to run is offered beside them. The host owns the status and sends it back as a prop. When
 * a typed save stops midway, the versions reached so far are remembered here for the next try.
 */
import { useRef, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { READER_LOGIN } from '#shared/kaynak/sql/admin-guard.ts';
import { call } from '../../../app/api/call.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { PreparedScript } from '../ortam/script-box.tsx';
import type { SelectionMeta, Target } from '../sunucu/target.ts';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { loginOf } from './login-fields.tsx';

/**
 * Held by the host: this step asks for a change through onReady or onSkip and draws whichever
 * status it is given.
 */
export type ReaderStatus = 'bekliyor' | 'hazir' | 'atlandi';

/**
 * For the typed password only; the job that creates the login returns a message of its own.
 */
const PASSWORD_STORED =
  'Okuyucu parolası her kaynağa şifreli yazıldı; sonraki adımda ana makineye bağlanılarak test edilir. Okuyucu kullanıcı yeniden oluşturulmadı, diğer terminaller etkilenmedi.';

/** `onSaved` hears of each source at once: one that fails later doesn't undo it. */
export async function applyReaderPassword(
  sources: readonly DataSource[],
  password: string,
  onSaved?: (source: DataSource) => void,
): Promise<DataSource[]> {
  const saved: DataSource[] = [];
  // Goes one by one, so when a call throws, the sources before it are saved and those after it
  // untouched. The throw also loses `saved`, which leaves onSaved as the caller's way to learn
  // what was done.
  for (const source of sources) {
    const { id, version, name, program, profileId, note, host, instance, port, database } = source;
    const { encrypt, trustCert, allowExternal } = source;
    // Spread last into a connection that keeps the source's address and encryption settings. `as
    // const` keeps `auth` the literal 'sql' instead of a plain string.
    const login = { auth: 'sql', username: READER_LOGIN, password } as const;
    const connection = { host, instance, port, database, encrypt, trustCert, allowExternal, ...login };
    // The update carries the whole source, not just the login, along with the version it was read
    // at. The returned copy has the version that a later update must send.
    const updated = await call('kaynak.guncelle', {
      id,
      version,
      name,
      program,
      profileId,
      note,
      connection,
    });
    onSaved?.(updated);
    saved.push(updated);
  }
  return saved;
}

/** What a script for the IT staff is to say of the server. */
export const scriptServerOf = ({ instance, mode, host }: Target, sources: readonly DataSource[]) => ({
  instance,
  databases: sources.flatMap(({ database }) => database ?? []),
  targetHost: mode === 'uzak' ? host : null,
});

interface Props {
  program: AccountingProgram;
  sources: readonly DataSource[];
  meta: SelectionMeta;
  target: Target;
  status: ReaderStatus;
  message: string | null;
  onReady(sources: DataSource[], message: string): void;
  onSkip(): void;
}

/**
 * The way an attempt took, kept with its error so that the message appears beside the button or
 * field it belongs to.
 */
type Way = 'windows' | 'sql' | 'parola';

/** Gives the sources the password of the program's read-only login. */
export function ReaderStep({ program, sources, meta, target, status, message, onReady, onSkip }: Props) {
  const job = useKaynakJob();
  const create = useApiMutation('kaynak.okuyucuOlusturToplu');
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');
  const [readerPassword, setReaderPassword] = useState('');
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<{ way: Way; message: string } | null>(null);
  /** Versions that the host hasn't heard of, since their attempt failed halfway. */
  const versions = useRef(new Map<string, number>());
  // The higher version wins. Say a source came in at version 1 and its save made it 2 before a
  // later source failed: the prop still says 1, the map says 2, and 2 is sent. Once the host
  // passes 3, the remembered 2 no longer matters.
  const current = () =>
    sources.map((source) => ({
      ...source,
      version: Math.max(source.version, versions.current.get(source.id) ?? 0),
    }));

  // Clears the last failure first, so an old message doesn't stand beside a new try. An error from
  // the work ends here as text, which is why the click handlers need no catch.
  async function attempt(way: Way, work: () => Promise<{ sources: DataSource[]; message: string }>) {
    setFailure(null);
    setBusy(true);
    try {
      const done = await work();
      // Cleared on success only: after a failure the typed password stays in its field and can be
      // sent again with one click.
      setReaderPassword('');
      onReady(done.sources, done.message);
    } catch (error) {
      setFailure({ way, message: errorMessage(error) });
    } finally {
      // The administrator's password is dropped after each attempt, failed or not and whichever
      // way was taken. The user name stays, so a retry needs the password alone.
      setPassword('');
      setBusy(false);
    }
  }

  // One job covers all the sources, with versions from current() so that an earlier half-finished
  // save doesn't leave them behind. For 'windows', loginOf sends nulls even if the administrator
  // fields were filled in.
  const createAs = (auth: 'windows' | 'sql') =>
    attempt(auth, () =>
      job.run('kurulum-okuyucu', (jobId) =>
        create.mutateAsync({
          sources: current().map(({ id, version }) => ({ sourceId: id, version })),
          admin: loginOf({ auth, username, password }),
          mode: 'yeni',
          jobId,
        }),
      ),
    );
  // The map is filled while the loop is still running. If the second of two sources fails, the
  // first one's new version is already there for the next try.
  const storePassword = () =>
    attempt('parola', async () => ({
      sources: await applyReaderPassword(current(), readerPassword, ({ id, version }) =>
        versions.current.set(id, version),
      ),
      message: PASSWORD_STORED,
    }));
  const errorOf = (way: Way) => (failure?.way === way ? failure.message : null);
  // Sources that share a firm name count once: two firms with five sources between them read as 2
  // firma, 5 firma-yılı.
  const firms = new Set(sources.map(({ id, name }) => meta[id]?.firm ?? name)).size;

  // Held in a variable because it is drawn in one of two places: openly until the reader is ready,
  // then inside an Ayrinti for doing it again.
  const ways = (
    <div className="grid gap-3">
      <div className="grid justify-items-start gap-1">
        <ActionButton permission="create" disabled={busy} onClick={() => createAs('windows')}>
          Windows kimliğiyle oluştur
        </ActionButton>
        <p className="text-muted text-sm">
          Windows oturumunuzun sunucuda yönetici olması gerekir. Okuyucu başka bir terminalde açıldıysa
          parolası yenilenir.
        </p>
        {errorOf('windows') && (
          <p role="alert" className="text-danger text-sm">
            {errorOf('windows')}
          </p>
        )}
      </div>
      <Ayrinti baslik="SQL Server yöneticisiyle oluştur">
        <div className="grid max-w-xl grid-cols-2 gap-3">
          <TextField label="Yönetici kullanıcı adı" value={username} onChange={setUsername} />
          <TextField
            label="Yönetici parolası"
            type="password"
            hint="Saklanmaz."
            error={errorOf('sql')}
            value={password}
            onChange={setPassword}
          />
          <div>
            <ActionButton
              permission="create"
              variant="outline"
              disabled={busy}
              onClick={() => createAs('sql')}
            >
              Bu kimlikle oluştur
            </ActionButton>
          </div>
        </div>
      </Ayrinti>
      <Ayrinti baslik="Okuyucu kullanıcı zaten var; parolasını gireceğim">
        <div className="grid max-w-sm gap-3">
          <TextField
            label="Okuyucu parolası"
            type="password"
            error={errorOf('parola')}
            value={readerPassword}
            onChange={setReaderPassword}
          />
          <div>
            <ActionButton
              permission="edit"
              variant="outline"
              disabled={busy || !readerPassword}
              onClick={storePassword}
            >
              Parolayı kaydet
            </ActionButton>
          </div>
        </div>
      </Ayrinti>
      <Ayrinti baslik="Betiği bilgi işleme vereceğim">
        <PreparedScript kind="sql" {...scriptServerOf(target, sources)} />
      </Ayrinti>
    </div>
  );

  // After a skip the three ways stay on screen under the warning, so the step can still be done.
  // Only the skip button goes, as it belongs to 'bekliyor'.
  return (
    <Card
      title="Okuyucu kullanıcı"
      description={`${KAYNAK_PROGRAM_LABELS[program]} verisi (${firms} firma, ${sources.length} firma-yılı) ${target.label} sunucusundan yalnız okuyabilen ${READER_LOGIN} girişiyle okunur.`}
      actions={
        status === 'bekliyor' && (
          <Button variant="ghost" disabled={busy} onClick={onSkip}>
            Şimdilik atla
          </Button>
        )
      }
    >
      {status === 'atlandi' && (
        <Notice tone="warning">Bu adım atlandı; okuyucu parolası girilene kadar kaynaklar okunamaz.</Notice>
      )}
      {status === 'hazir' ? (
        <>
          <p role="status" className="text-sm">
            <strong className="text-success">Hazır: okuyucu kullanıcı açıldı.</strong> {message}
          </p>
          <Ayrinti baslik="Yeniden oluştur ya da parolasını değiştir">{ways}</Ayrinti>
        </>
      ) : (
        ways
      )}
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Okuyucu kullanıcı oluşturuluyor" />
    </Card>
  );
}
