/*
 * Shows one account of an analysis run in a side sheet: its score, balance and share, the rules
 * that hit it, the treatment steps and the adjusted view. The run and the account code select the
 * detail, which is read once here and handed down to the sections. For account details where the
 * 368 mark applies, a further section lets the user set or lift that mark after giving a reason.
 * The figures arrive ready from the query and are just formatted here.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { HesapRiskDetail } from '#shared/contracts/denetim/hesap-risk.ts';
import { multiplierText } from '#shared/denetim/hesap-risk/scoring.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { Answered } from '../frame/answered.tsx';
import { Headed } from '../frame/headed.tsx';
import { DiagnosisBlock, TreatmentBlock } from './hit-blocks.tsx';
import { BantRozeti, balanceText, scoreText, shareText } from './shared.tsx';

export function AccountDetail({
  run,
  code,
  onClose,
}: {
  /**
   * Supplies the run id for the query and the period label for the heading.
   */
  run: AnalysisRunSummary;
  code: string;
  onClose(): void;
}) {
  // The sheet opens before the answer is there: the title shows the bare code until the account
  // name arrives, and `Answered` covers the body meanwhile.
  const query = useApiQuery('hesapRisk.hesap', { runId: run.id, accountCode: code });
  return (
    <SideSheet
      open
      onOpenChange={onClose}
      title={`${code} ${query.data?.account.name ?? ''}`}
      description={`Hesap ayrıntısı · ${run.periodLabel}`}
    >
      <Answered query={query} what="Hesap ayrıntısı">
        {(detail) => <DetailSections detail={detail} />}
      </Answered>
    </SideSheet>
  );
}

/**
 * The hits are walked twice, first for the diagnoses and then for the treatments, so both sections
 * follow the same order. Without hits, the treatment and document sections are left out, while the
 * diagnosis section stays and says that no rule matched. Documents asked for by several rules are
 * listed once: hits wanting A, B and B, C give A, B, C.
 */
function DetailSections({ detail }: { detail: HesapRiskDetail }) {
  const { run, account, balance, exposure, score, hits, notApplicable, overdue368 } = detail;
  // With both totals at zero this is false, and spreading false into the fact list adds no key, so
  // the 'Hareketler' row disappears. Debit 0 with credit 500 still shows it, since one movement is
  // enough.
  const moved = Boolean(balance.debitTotalMinor || balance.creditTotalMinor);
  return (
    <div className="grid grid-cols-1 gap-4 text-sm">
      <FactList
        items={{
          Puan: (
            <>
              {score.total} / {score.cap} <BantRozeti band={score.band} />{' '}
              {score.capped && `Katkıların toplamı ${scoreText(Number(score.raw))}; tavan uygulandı.`}
            </>
          ),
          Bakiye: balanceText(account),
          ...(moved && {
            Hareketler: `${formatMoneyMinor(balance.debitTotalMinor)} borç, ${formatMoneyMinor(balance.creditTotalMinor)} alacak`,
          }),
          'Aktif payı':
            exposure.note ?? `${shareText(exposure.share)} (aktif ${formatMoneyMinor(exposure.aktifMinor)})`,
          Çarpan: multiplierText(exposure.multiplier),
        }}
      />
      {overdue368.applicable && <VadesiGecmisIsareti runId={run.id} mark={overdue368} />}
      <Headed title="Teşhis">
        {hits.length ? (
          hits.map((hit) => <DiagnosisBlock key={hit.ruleCode} hit={hit} />)
        ) : (
          <p className="text-muted">Bu hesaba hiçbir kural isabet etmedi.</p>
        )}
      </Headed>
      {hits.length > 0 && (
        <>
          <Headed title="Tedavi">
            {hits.map((hit) => (
              <TreatmentBlock key={hit.ruleCode} hit={hit} account={account.code} run={run} />
            ))}
          </Headed>
          <Headed title="Hazırlanacak belgeler">
            <BulletList items={[...new Set(hits.flatMap(({ documents }) => documents))]} emptyText="" />
          </Headed>
        </>
      )}
      {notApplicable.length > 0 && (
        <Headed title="Bu hesapta hesaplanamayan kurallar">
          <BulletList
            items={notApplicable.map(({ ruleName, reason }) => `${ruleName}: ${reason}`)}
            emptyText=""
          />
        </Headed>
      )}
      <DuzeltilmisGorunum {...detail.adjusted} />
      <p className="text-muted text-xs">
        {detail.formulaText} {detail.disclaimer}
      </p>
    </div>
  );
}

/**
 * Entries in `items` are listed whatever `available` says; the sentence in `unmoved` stands in for
 * them when the list is empty. The closing note appears in both cases.
 */
function DuzeltilmisGorunum({
  available,
  items,
  runReclassificationCount: others,
  note,
}: HesapRiskDetail['adjusted']) {
  // Tells two empty lists apart: the account needed no reclassification, or the view could not be
  // computed. In the first case a nonzero `others`, say 3, adds that 3 other trial balance rows
  // were moved; zero drops that sentence.
  const unmoved = available
    ? `Bu hesap düzeltilmiş görünümde yeniden sınıflandırılmaz; bakiyesi karakterine uygun kalemde duruyor.${others ? ` Bu çalıştırmada başka ${others} mizan satırı yeniden sınıflandırıldı.` : ''}`
    : 'Bilgi bekleniyor: çalıştırmanın mizan satırları okunamadığı için düzeltilmiş görünüm hesaplanamadı.';
  return (
    <Headed title="Düzeltilmiş görünüm">
      {!items.length && <p>{unmoved}</p>}
      {items.map(({ sourceCode, sourceName, targetAccount, amountMinor, description }) => (
        <p key={sourceCode}>
          {sourceCode} {sourceName} → {targetAccount}: {formatMoneyMinor(amountMinor)}
          <span className="block text-muted">{description}</span>
        </p>
      ))}
      <p className="text-muted text-xs">{note}</p>
    </Headed>
  );
}

/**
 * The mark belongs to the period named in `periodLabel`, and the dialog text says so, because it
 * changes the severity of the 368 hit between Orta and Kritik.
 */
function VadesiGecmisIsareti({ runId, mark }: { runId: string; mark: HesapRiskDetail['overdue368'] }) {
  const { marked, periodLabel, markedAt, markedBy, note, version } = mark;
  // Held apart from the dialog so that its pending state can disable the button while a save is
  // running.
  const save = useApiMutation('hesapRisk.vadesiGecmisIsaretle');
  // One dialog serves both directions. `overdue` is the state being asked for, not the present
  // one: the button passes `!marked`, so a marked balance opens the texts for lifting the mark.
  const change = useReasonAction<{ overdue: boolean }>({
    title: ({ overdue }) =>
      overdue ? '368 bakiyesini vadesi geçmiş olarak işaretle' : '368 vadesi geçmiş işaretini kaldır',
    description: ({ overdue }) =>
      overdue
        ? `İşaret ${periodLabel} dönemi için geçerlidir ve 368 isabetini Kritik şiddete çıkarır. Gerekçe denetim izine yazılır.`
        : `İşaret kaldırılınca ${periodLabel} dönemindeki 368 isabeti Orta şiddete döner. Gerekçe denetim izine yazılır.`,
    confirmLabel: ({ overdue }) => (overdue ? 'İşaretle' : 'İşareti kaldır'),
    success: ({ overdue }) =>
      overdue ? '368 bakiyesi vadesi geçmiş olarak işaretlendi.' : '368 vadesi geçmiş işareti kaldırıldı.',
    // `version` is the one loaded with the mark and goes back with the change. The dialog's text
    // travels as `reason`, while `note` is sent as null. `mutateAsync` is used because it returns
    // a promise for the dialog to follow, which `mutate` does not.
    run: ({ overdue }, reason) => save.mutateAsync({ runId, overdue, note: null, reason, version }),
  });
  return (
    <Headed title="Vadesi geçmiş işareti (368)">
      <div className="flex flex-wrap items-center gap-2">
        <StatusBadge
          tone={marked ? 'danger' : 'neutral'}
          label={marked ? 'Vadesi geçmiş olarak işaretli' : 'İşaret yok'}
        />
        <span className="mr-auto text-muted">Dönem: {periodLabel}</span>
        <ActionButton
          permission="edit"
          module="analiz"
          variant="outline"
          size="sm"
          disabledReason={save.isPending ? 'İşaret kaydediliyor.' : null}
          onClick={() => change.ask({ overdue: !marked })}
        >
          {marked ? 'İşareti kaldır' : 'Vadesi geçmiş olarak işaretle'}
        </ActionButton>
      </div>
      <p>
        {marked
          ? '368 bakiyesi vadesi geçmiş olarak işaretli; kural isabeti Kritik şiddetle puanlanır.'
          : 'İşaret yoksa 368 isabeti Orta şiddettedir: taksitleri ödenen tecil veya yapılandırma kritik sayılmaz. Bakiye vergi dairesi veya SGK kaydına göre vadesi geçmişse işaretleyin.'}
        {markedAt && ` Son değişiklik: ${formatDateTime(markedAt)}${markedBy ? `, ${markedBy}` : ''}.`}
        {note && ` Not: ${note}`}
      </p>
      {change.dialog}
    </Headed>
  );
}
