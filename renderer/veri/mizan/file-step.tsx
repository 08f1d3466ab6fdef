/*
 * Reads the chosen file and shows what came out of it. The `upload` object does the reading and
 * holds the session, the busy state and any read failure; this step adds just the choice of
 * content. A session then leads one of two ways: if the file looks like another kind, the user is
 * offered that kind, otherwise ReadFile lists the messages, warnings, duplicates and checks.
 * Moving on is left to the caller through the callbacks.
 */
import { FileSearchIcon } from 'lucide-react';
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { BelgeTuru } from '#shared/belge/turler.ts';
import {
  UPLOAD_KINDS,
  type UploadKind,
  type UploadSessionDto,
} from '#shared/contracts/belge/yukleme-oturumu.ts';
import { formatDate } from '#shared/text/dates.ts';
import { CheckList } from './check-list.tsx';
import { UnreadRows } from './unread-rows.tsx';
import type { TrialBalanceUpload } from './use-trial-balance-upload.ts';

const KIND_LABELS: Readonly<Record<UploadKind, string>> = {
  dosya: 'Mizan, mali tablo veya beyanname',
  spread: 'Banka spread şablonu (birden çok dönem)',
};
/**
 * Follows the order of UPLOAD_KINDS, so the contract decides which choice comes first.
 */
const KINDS = UPLOAD_KINDS.map((value) => ({ value, label: KIND_LABELS[value] }));

const STATUS_TEXTS: Readonly<Record<UploadSessionDto['duplicates'][number]['status'], string>> = {
  taslak: 'taslak',
  analiz_edildi: 'analiz edildi',
  reddedildi: 'reddedildi',
};

interface Props {
  upload: TrialBalanceUpload;
  /** What the file looks like in place of the trial balance that the user has announced. */
  otherKind: string | null;
  /**
   * Called when the user agrees to use the file as `otherKind`.
   */
  onAccept(): void;
  /**
   * Called after `openFile` has resolved to a result whose `ok` is true. With no result, or with
   * `ok` false, nothing is called and the user stays with the messages.
   */
  onRead?(): void;
  /**
   * Offers a switch to the customer ledger upload. The button needs this callback and a session
   * detected as YEVMIYE or MUAVIN, and it passes 'musteri_ekstresi'.
   */
  onTur?: ((tur: BelgeTuru) => void) | undefined;
}

/** Opens the file and says what was found in it. */
export function FileStep({ upload, otherKind, onAccept, onRead, onTur }: Props) {
  // `busy` being non-null locks the content choice and gives the read button its reason. A session
  // or a failure alike changes that button's text to reading another file.
  const { session, busy, openFile, readFailure } = upload;
  // Sent with the next `openFile`; changing it does not read again a file that is already open.
  // The select hands back a plain value, so `find` narrows it to an UploadKind and falls back to
  // 'dosya'.
  const [kind, setKind] = useState<UploadKind>('dosya');
  return (
    <div className="grid gap-5">
      <div className="flex flex-wrap items-end gap-3">
        <SelectField
          className="min-w-60 flex-1"
          label="Dosyanın içeriği"
          value={kind}
          options={KINDS}
          disabled={busy !== null}
          onChange={(value) => setKind(UPLOAD_KINDS.find((known) => known === value) ?? 'dosya')}
        />
        <ActionButton
          variant={session ? 'outline' : 'default'}
          permission="import"
          module="analiz"
          disabledReason={busy ? 'Dosya okunuyor…' : null}
          onClick={async () => (await openFile(kind))?.ok && onRead?.()}
        >
          <FileSearchIcon />
          {session || readFailure ? 'Başka dosya oku' : 'Seçtiğim dosyayı oku'}
        </ActionButton>
      </div>
      {readFailure && <Notice tone="danger">{readFailure}</Notice>}
      {session && otherKind && (
        <Notice tone="danger">
          <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
            <span className="min-w-0 flex-1">
              {`Dosya mizan olarak okunamadı; “${otherKind}” gibi görünüyor. Mizansa muhasebe programından “Hesap Kodu” ile “Borç” ve “Alacak” sütunları olan bir Excel ya da CSV alın.`}
            </span>
            <Button size="sm" variant="outline" onClick={onAccept}>
              {`“${otherKind}” olarak kullan`}
            </Button>
          </div>
        </Notice>
      )}
      {session && !otherKind && <ReadFile session={session} />}
      {onTur && (session?.detectedKind === 'YEVMIYE' || session?.detectedKind === 'MUAVIN') && (
        <div>
          <ActionButton permission="import" module="musteri" onClick={() => onTur('musteri_ekstresi')}>
            Muavin yüklemeye geç
          </ActionButton>
        </div>
      )}
    </div>
  );
}

/** What the program has found in the file. */
export function ReadFile({ session }: { session: UploadSessionDto }) {
  // `ok` sets the tone of `message`, and the advice on PDF files appears just when such a file
  // could not be used. Warnings and duplicates are shown whatever `ok` says, and a duplicate does
  // not block: the text says that going on makes a new draft. The same `checks` go to both
  // CheckList and UnreadRows.
  const { ok, message, fileFormat, warnings, checks, duplicates } = session;
  return (
    <section aria-label="Okunan dosya" className="grid gap-3">
      {message && <Notice tone={ok ? 'info' : 'danger'}>{message}</Notice>}
      {!ok && fileFormat === 'pdf' && (
        <p className="text-muted text-sm">
          PDF’ten bilanço ve beyanname okunur. Elinizdeki bir mizansa muhasebe programından Excel ya da CSV
          olarak alın.
        </p>
      )}
      {warnings.map(
        eachText((text, key) => (
          <Notice key={key} tone="warning">
            {text}
          </Notice>
        )),
      )}
      {duplicates.length > 0 && (
        <Notice tone="warning">
          Bu dosya daha önce yüklenmiş:{' '}
          {duplicates
            .map(
              ({ periodLabel, status, createdAt }) =>
                `${periodLabel} (${STATUS_TEXTS[status]}, ${formatDate(createdAt)})`,
            )
            .join(', ')}
          . Sürdürürseniz yeni bir taslak oluşur.
        </Notice>
      )}
      <CheckList checks={checks} />
      <UnreadRows checks={checks} />
    </section>
  );
}
