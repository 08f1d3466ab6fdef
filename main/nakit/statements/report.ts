/*
 * Defines the printable report of one bank statement: its movements, the state of each and the
 * record it was matched with. The build step goes from the company to one of its statements, loads
 * the records that lines may point to, and turns each stored line into a table row. The wording
 * for a matched record is kept apart in matchedText.
 */
import type { StatementLine } from '#shared/contracts/nakit/statement-lines.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { MATCH_STATUS_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { EKSTRE_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatInteger } from '#shared/text/display.ts';
import { listBankStatementLines } from '../../db/stores/nakit/bank-statement-lines.ts';
import { listBankStatements } from '../../db/stores/nakit/bank-statements.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { cashReport } from '../reports/common.ts';
import { loadCandidates } from './candidates.ts';
import { lineDto, statementSummary } from './views.ts';

/**
 * Joins up to three parts with a dot: the record's title, a remark if the record is closed without
 * this line having closed it, and what became of applying the line. A closed record whose
 * application is still effective gets no remark, because "Uygulandı" with its date explains it.
 * The checks that fail leave false, undefined or null, which the filter removes.
 */
const matchedText = ({ matched, applied }: StatementLine): string =>
  matched
    ? [
        matched.title,
        matched.state === 'kapali' &&
          !applied?.effective &&
          (matched.recorded ? 'Zaten kayıtlı' : 'Kayıt artık açık değil'),
        applied && (applied.effective ? `Uygulandı · ${formatDate(applied.at)}` : 'Uygulama geri alındı'),
      ]
        .filter(Boolean)
        .join(' · ')
    : EMPTY_VALUE;

export const statementReport: ReportDefinition = {
  ...cashReport,
  code: EKSTRE_REPORT_CODE,
  title: 'Ekstre ve mutabakat',
  description:
    'Bir ekstrenin hareketleri ve eşleştikleri kayıtlar; ekstre seçilmezse şirketin en yeni ekstresi.',
  params: [COMPANY_PARAM, { key: 'ekstre', label: 'Ekstre', type: 'metin' }],
  build(params, { db, now }) {
    const company = requireCompany(db, textParam(params, COMPANY_PARAM.key) ?? '');
    const wanted = textParam(params, 'ekstre');
    // Searching within the company's own statements means that the id of another company's
    // statement is not found. A statement asked for by id may be archived; without an id the first
    // active one in the list is taken.
    const statement = listBankStatements(db, { companyIds: [company.id] }).find(({ id, status }) =>
      wanted ? id === wanted : status === 'aktif',
    );
    if (!statement) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Ekstre'));
    const { bankName, accountLabel, fileName, currency, periodStart, periodEnd, counts } = statementSummary(
      db,
      statement,
    );
    // Loaded once for the statement and shared by all its lines, with the report's own clock
    // rather than the current time.
    const candidates = loadCandidates({ db, nowDate: now }, statement);
    const lines = listBankStatementLines(db, statement.id).map((line) => lineDto(line, candidates));
    // The closing sentence counts automatic and manual matches together: one automatic, none
    // manual and two lines in all read as 1 of 2.
    return {
      code: EKSTRE_REPORT_CODE,
      title: 'Ekstre ve mutabakat raporu',
      orientation: 'yatay',
      scope: [
        { label: 'Şirket', value: companyLabel(company) },
        { label: 'Hesap', value: `${bankName} · ${accountLabel}` },
        { label: 'Dönem', value: `${formatDate(periodStart)} – ${formatDate(periodEnd)}` },
      ],
      sections: [
        {
          type: 'table',
          heading: 'Hareketler',
          landscape: true,
          columns: [
            { key: 'txDate', label: 'Tarih', type: 'tarih' },
            { key: 'description', label: 'Açıklama', weight: 3 },
            { key: 'amount', label: 'Tutar', type: 'para', weight: 1.4 },
            { key: 'status', label: 'Durum', weight: 1.3 },
            { key: 'matched', label: 'Eşleşen kayıt', weight: 3 },
          ],
          rows: lines.map((line) => ({
            txDate: line.txDate,
            description: line.description,
            amount: { value: line.amountMinor, currency },
            status: MATCH_STATUS_LABELS[line.matchStatus],
            matched: matchedText(line),
          })),
          source: `${fileName}; ${formatInteger(lines.length)} hareketin ${formatInteger(counts.otomatik + counts.manuel)} tanesi eşleşti.`,
        },
      ],
    };
  },
};
