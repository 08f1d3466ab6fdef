/*
 * Frames the action plan and the letters in one shared page shell with a report button. The shell
 * supplies the scope and overview, and the caller's fixed tab decides which of the two contents
 * receives them.
 */
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { NO_COMPANY_REPORT_REASON } from '#renderer/app/context/company-scope.ts';
import { AUDIT_ACTION_PLAN_REPORT_CODE } from '#shared/rapor/codes.ts';
import { DenetimShell } from '../frame/shell.tsx';
import { ActionsTab } from './actions-tab.tsx';
import { LettersTab } from './letters-tab.tsx';

/**
 * The tab is a prop, not state, so switching is left to the caller. The report is for the whole
 * company and is disabled with a reason while none is chosen.
 */
export function AksiyonlarPage({ sabitSekme }: { sabitSekme: 'aksiyonlar' | 'yazilar' }) {
  return (
    <DenetimShell
      title="Aksiyon Planı ve Savunma"
      description="Bulgulardan görev açın, sorumlu ve vade belirleyin; KURGAN bilgi isteme veya izaha davet yazısı geldiğinde süreyi, kontrol listesini, kanıtları ve yanıt taslağını tek yerde tutun."
      actions={({ target }) => (
        <RaporAlDugmesi
          code={AUDIT_ACTION_PLAN_REPORT_CODE}
          params={{ sirket: target.companyId }}
          baslik="Aksiyon planı ve savunma raporu"
          disabledReason={target.companyId ? null : NO_COMPANY_REPORT_REASON}
        />
      )}
    >
      {(scope, overview) =>
        sabitSekme === 'aksiyonlar' ? (
          <ActionsTab overview={overview} />
        ) : (
          <LettersTab scope={scope} overview={overview} />
        )
      }
    </DenetimShell>
  );
}
