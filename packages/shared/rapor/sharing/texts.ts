/*
 * Builds the Turkish texts that accompany a shared report: mail subject and body, WhatsApp
 * message, and a summary with the file's hash. They all draw on one ShareInfo, and the three
 * longer texts share contextLines, so a change there reaches each of them. Absent details leave no
 * empty line or label behind.
 */
import { formatDateTime } from '../../text/dates.ts';
import { formatFileSize } from '../../text/display.ts';
import { REPORT_FORMAT_LABELS, type ReportFormat } from '../formats.ts';

/** What the texts that go with a saved report tell of it. */
export interface ShareInfo {
  title: string;
  fileName: string;
  format: ReportFormat;
  sizeBytes: number;
  sha256: string;
  companyName: string | null;
  periodLabel: string | null;
  scope: string | null;
  description: string | null;
  createdAt: string;
  createdByName: string | null;
}

/** Servers commonly take 25 MB or less, and encoding adds a third. */
const ATTACHMENT_WARNING_BYTES = 15 * 1024 * 1024;

/**
 * Returns a list so that it can be spread: null or an empty text adds no line at all.
 */
const labelled = (label: string, value: string | null) => (value ? [`${label}: ${value}`] : []);

/**
 * The scope is shown only when there is no company name.
 */
export const contextLines = ({ companyName, periodLabel, scope, description }: ShareInfo): string[] => [
  ...labelled('Şirket', companyName),
  ...labelled('Dönem', periodLabel),
  ...labelled('Kapsam', companyName ? null : scope),
  ...labelled('Özet', description),
];

const fileLine = ({ fileName, format, sizeBytes }: ShareInfo) =>
  `Dosya: ${fileName} (${REPORT_FORMAT_LABELS[format]}, ${formatFileSize(sizeBytes)})`;

/**
 * Drops null and empty parts before joining, so no separator is left dangling.
 */
export const buildSubject = ({ title, companyName, periodLabel }: ShareInfo): string =>
  [title, companyName, periodLabel].filter(Boolean).join(' · ');

/**
 * Without a creator's name the last entry is empty, and trimEnd removes the line break it would
 * leave.
 */
export const buildBody = (info: ShareInfo): string =>
  [
    'Merhaba,',
    '',
    `${info.title} ektedir.`,
    '',
    ...contextLines(info),
    fileLine(info),
    '',
    'İyi çalışmalar,',
    info.createdByName ?? '',
  ]
    .join('\n')
    .trimEnd();

export const buildWhatsappMessage = (info: ShareInfo): string =>
  [info.title, ...contextLines(info)].join('\n');

export const buildSummary = (info: ShareInfo): string =>
  [
    info.title,
    ...contextLines(info),
    fileLine(info),
    `Üretim: ${formatDateTime(info.createdAt)}`,
    ...labelled('Hazırlayan', info.createdByName),
    `SHA-256: ${info.sha256}`,
  ].join('\n');

/**
 * The comparison is strict: a file of exactly 15 × 1024 × 1024 bytes gets no warning. The limit in
 * the text comes from the same constant.
 */
export const sizeWarning = (sizeBytes: number): string | null =>
  sizeBytes > ATTACHMENT_WARNING_BYTES
    ? `Dosya ${formatFileSize(sizeBytes)}; ${formatFileSize(ATTACHMENT_WARNING_BYTES)} üstündeki ekleri birçok posta sunucusu reddeder. Gönderilemezse dosyayı küçültün (ör. süzgeçle satır azaltın veya Excel yerine PDF seçin) ya da paylaşım klasörüyle iletin.`
    : null;
