import { FileSearchIcon } from 'lucide-react';
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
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
const KINDS = UPLOAD_KINDS.map((value) => ({ value, label: KIND_LABELS[value] }));

const STATUS_TEXTS: Readonly<Record<UploadSessionDto['duplicates'][number]['status'], string>> = {
  taslak: 'taslak',
  analiz_edildi: 'analiz edildi',
  reddedildi: 'reddedildi',
};

/** Opens the file and says what was found in it. */
export function FileStep({ upload }: { upload: TrialBalanceUpload }) {
  const { session, busy, openFile, readFailure } = upload;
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
          onClick={() => void openFile(kind)}
        >
          <FileSearchIcon />
          {session || readFailure ? 'Başka dosya oku' : 'Seçtiğim dosyayı oku'}
        </ActionButton>
      </div>
      {readFailure && <Notice tone="danger">{readFailure}</Notice>}
      {session && <ReadFile session={session} />}
    </div>
  );
}

function ReadFile({ session }: { session: UploadSessionDto }) {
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
      {warnings.map((text) => (
        <Notice key={text} tone="warning">
          {text}
        </Notice>
      ))}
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
