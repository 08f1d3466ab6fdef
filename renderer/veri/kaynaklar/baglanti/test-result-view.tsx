/*
 * Shows the outcome of a connection test: the verdict, what is known of the server, and the checks
 * worth reading.
 */
import { FactList } from '#kit/fields/fact-list.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { WarningList } from '#kit/steps/warning-list.tsx';
import type { ConnectionTestResult } from '#shared/kaynak/sql/permissions.ts';

const SEVERITIES = { ERROR: 'kritik', WARNING: 'uyari', INFO: 'bilgi' } as const;

/**
 * A check is left out only when it passed and is of severity INFO; a passed WARNING is still
 * listed. If nothing remains, `emptyText` is shown. The code serves as the item's id, so it has to
 * be unique within a result.
 */
export const TestResultView = ({ result }: { result: ConnectionTestResult }) => (
  <div className="grid gap-3">
    <p role="status" className="flex items-start gap-2 text-sm">
      <StatusBadge
        tone={result.rejected ? 'danger' : 'success'}
        label={result.rejected ? 'Reddedildi' : 'Salt okunur'}
      />
      {result.message}
    </p>
    <FactList
      items={{
        'Sunucu sürümü': result.serverVersion ?? '—',
        'Sürüm türü': result.edition ?? '—',
        'Veri tabanı': result.database ?? '—',
        Oturum: result.login ?? '—',
      }}
    />
    <WarningList
      emptyText="Yazma yetkisi görülmedi; tüm denetimler geçti."
      items={result.checks
        .filter(({ passed, severity }) => !passed || severity !== 'INFO')
        .map(({ code, severity, label, detail }) => ({
          id: code,
          code,
          severity: SEVERITIES[severity],
          message: detail ? `${label}: ${detail}` : label,
        }))}
    />
  </div>
);
