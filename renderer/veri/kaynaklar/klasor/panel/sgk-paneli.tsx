/*
 * Reads employees firm by firm and lets the user add them to a workplace. The read loop appends
 * one row per firm, whether it succeeded, failed or could not start, and progress is worked out
 * from the number of rows. A row that brought employees gets its own workplace chooser, which
 * loads the company's workplaces, asks for approval and sends the employees in slices. Reading
 * therefore comes first and writes nothing to a workplace; only the button in the chooser starts
 * that. Both loops run inside goingOnWhenLocked and await each call before making the next.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { returnedNote } from '#shared/bordro/uygunluk/employment.ts';
import type { KlasorFirmasi } from '#shared/contracts/kaynak/klasor.ts';
import type { Calisan } from '#shared/kaynak/klasor/calisanlar.ts';
import { formatInteger } from '#shared/text/display.ts';
import { newJobId } from '../../../../analiz/jobs/job-id.ts';
import { call, goingOnWhenLocked } from '../../../../app/api/call.ts';
import { useApiMutation, useApiQuery } from '../../../../app/api/hooks.ts';
import { ISLEM_SURUYOR } from '../../use-kaynak-job.ts';
import { NO_FIRM_CHOSEN } from './analiz-paneli.tsx';
import { enYeniYil, firmaAdi } from './queue.ts';

/**
 * The most employees sent in one call; a longer list is cut into slices by yaz.
 */
const SGK_ROW_LIMIT = 500;

/**
 * One firm's outcome. The optional fields are absent when the read failed or was not tried, and
 * the panel then shows mesaj alone.
 */
interface Payroll {
  firma: KlasorFirmasi;
  mesaj: string;
  tablo?: string | null;
  satirlar?: Calisan[];
  uyarilar?: string[];
}

/**
 * Turns a missing tax number, a missing year and a failed call into a row with a message instead
 * of throwing. The loop in oku depends on this: one unreadable firm does not end it, and the count
 * of rows still reaches the planned number.
 */
async function readPayroll(scanId: string, firma: KlasorFirmasi): Promise<Payroll> {
  const yil = enYeniYil(firma);
  if (!firma.vkn) return { firma, mesaj: 'Vergi numarası okunamadı (Bilgi bekleniyor).' };
  if (!yil) return { firma, mesaj: 'Okunmuş yıl verisi yok.' };
  try {
    return {
      firma,
      ...(await call('zirveKls.sgkOku', { scanId, firmaKey: firma.key, yil, jobId: newJobId('zk-sgk') })),
    };
  } catch (error) {
    return { firma, mesaj: errorMessage(error) || 'Okunamadı.' };
  }
}

/** Reads the employees of the chosen firms' newest year, and adds them to a workplace when the user agrees. */
export function ZirveSgkPaneli({ scanId, firms }: { scanId: string; firms: readonly KlasorFirmasi[] }) {
  const [rows, setRows] = useState<readonly Payroll[]>([]);
  const [planned, setPlanned] = useState(0);
  // With 3 firms planned and 1 row read, 1 < 3 means running; the third row ends it. The planned
  // number is kept in state because the chosen firms may change while the loop still works through
  // the list it began with.
  const running = rows.length < planned;
  async function oku() {
    setRows([]);
    setPlanned(firms.length);
    await goingOnWhenLocked(async () => {
      for (const firma of firms) {
        const row = await readPayroll(scanId, firma);
        // Appends through the updater function, since this closure would otherwise see the rows as
        // they were when the button was pressed.
        setRows((read) => [...read, row]);
      }
    });
  }
  // Doubles as the button's disabled reason: null leaves it enabled.
  const noFirm = firms.length ? null : NO_FIRM_CHOSEN;
  return (
    <Card
      title="SGK teşviki için çalışanlar"
      description="İşaretli firmaların en yeni yılından çalışanlar okunur; kimlik numaraları okunmaz."
      actions={
        <ActionButton
          permission="import"
          module="analiz"
          variant="outline"
          disabledReason={running ? ISLEM_SURUYOR : noFirm}
          onClick={oku}
        >
          Çalışanları oku
        </ActionButton>
      }
    >
      {running && (
        <p role="status" className="text-muted">
          {rows.length} / {planned} firma okundu.
        </p>
      )}
      {rows.map(({ firma, mesaj, tablo, satirlar = [], uyarilar = [] }) => (
        <section key={firma.key} aria-label={firmaAdi(firma)} className="grid gap-2 border-t pt-3 text-sm">
          <p>
            <span className="font-semibold">
              {firmaAdi(firma)} {enYeniYil(firma)}
            </span>{' '}
            — {mesaj}
          </p>
          {uyarilar.map(
            eachText((warning, key) => (
              <p key={key} className="text-warning">
                {warning}
              </p>
            )),
          )}
          {satirlar.length > 0 && (
            <>
              <Ayrinti baslik={`Önerilen çalışanlar (${tablo})`}>
                {satirlar.map(({ code, displayName }) => `${code} ${displayName ?? ''}`).join(', ')}
              </Ayrinti>
              <IsyeriSecici
                companyId={(firms.find(({ key }) => key === firma.key) ?? firma).kayitli?.companyId}
                employees={satirlar}
              />
            </>
          )}
        </section>
      ))}
    </Card>
  );
}

/**
 * The company id comes from the current firm list where the firm is still in it, and otherwise
 * from the firm as it was read. A company card opened after the read can thus be used without
 * reading the employees again.
 */
function IsyeriSecici({ companyId, employees }: { companyId: string | undefined; employees: Calisan[] }) {
  // Hooks must run on every render, so this one stands before the early returns and is switched
  // off by enabled when there is no company.
  const workplaces = useApiQuery(
    'sgkTesvik.isyerleri',
    { companyId: companyId ?? '' },
    { enabled: Boolean(companyId) },
  );
  const add = useApiMutation('sgkTesvik.calisanTopluAktar');
  const [chosen, setChosen] = useState<string | null>(null);
  const [approved, setApproved] = useState(false);
  const [written, setWritten] = useState<string | null>(null);
  if (!companyId)
    return (
      <Notice tone="warning">
        Bu firma Zevra’da kayıtlı bir şirket değil. Çalışanları eklemek için önce şirket kartını açın (Mali
        analiz bölümündeki onayla ya da Şirketler ekranından).
      </Notice>
    );
  if (workplaces.isPending) return <p className="text-muted">İşyerleri okunuyor…</p>;
  // Only active workplaces are offered, so a company whose workplaces are all inactive gets the
  // same notice as one without any.
  const options = (workplaces.data ?? [])
    .filter(({ status }) => status === 'aktif')
    .map(({ id, name }) => ({ value: id, label: name }));
  if (!options.length)
    return (
      <Notice tone="warning">
        {
          'Şirketin SGK işyeri kaydı yok. Risk ve Uyum > Bordro ve SGK > SGK Teşvik Uygunluğu ekranında işyeri ekleyin, sonra buraya dönün.'
        }
      </Notice>
    );
  // The user's choice comes first, then a sole active workplace is preselected. With two or more
  // and no choice, nothing is selected and the button stays disabled.
  const workplaceId = chosen ?? (options.length === 1 ? options[0]?.value : undefined) ?? '';

  async function yaz() {
    let [added, left, skipped] = [0, 0, 0];
    const returned: string[] = [];
    await goingOnWhenLocked(async () => {
      // With 1,200 employees the slices are 0–499, 500–999 and 1000–1199. They go one after
      // another, and the counts of all answers are summed into one message. A rejected call ends
      // the loop, and the button's handler passes the error to notifyError.
      for (let from = 0; from < employees.length; from += SGK_ROW_LIMIT) {
        const rows = employees.slice(from, from + SGK_ROW_LIMIT);
        const slice = await add.mutateAsync({ workplaceId, rows });
        added += slice.added;
        left += slice.left;
        skipped += slice.skippedCodes.length;
        returned.push(...slice.returnedCodes);
      }
    });
    setWritten(
      `${added} çalışan eklendi, kayıtlı ${left} çalışanın işten çıkış tarihi alındı, ${skipped} satır (aynı kod) atlandı.${returned.length ? ` ${returnedNote(returned)}` : ''}`,
    );
    // Approval covers one write only; adding again needs a new tick.
    setApproved(false);
    notifySuccess(`${added} çalışan SGK teşvik kaydına eklendi.`);
  }
  const unready = workplaceId && approved ? null : 'İşyerini seçip onay verin.';
  return (
    <div className="grid justify-items-start gap-2">
      <SelectField
        label="Çalışanlar hangi işyerine eklensin?"
        emptyLabel="İşyeri seçin"
        options={options}
        value={workplaceId}
        onChange={setChosen}
      />
      <CheckField
        label={`Önerilen ${formatInteger(employees.length)} çalışanın seçtiğim işyerine eklenmesini onaylıyorum (aynı kodlu çalışan atlanır, mevcut kayıt değişmez).`}
        checked={approved}
        onChange={setApproved}
      />
      <ActionButton
        size="sm"
        disabledReason={add.isPending ? ISLEM_SURUYOR : unready}
        onClick={() => yaz().catch(notifyError)}
      >
        Çalışanları ekle
      </ActionButton>
      {written && <p role="status">{written}</p>}
    </div>
  );
}
