/*
 * Builds sample render contexts, tables and pictures with fixed values that a caller can partly
 * replace.
 */
import { createCanvas } from '@napi-rs/canvas';
import { DEFAULT_REPORT_SIGNATURE, DEFAULT_TEMPLATE_LAYOUT } from '#shared/rapor/appearance.ts';
import type { ImageSection, TableSection } from '#shared/rapor/document.ts';
import type { ReportRenderContext } from '../render-context.ts';

/**
 * The changes are spread last and only at the top level: a brand passed in replaces the whole
 * brand. The month counts from 0, so the date is 5 March 2026, in local time.
 */
export const renderContext = (changes: Partial<ReportRenderContext> = {}): ReportRenderContext => ({
  brand: {
    name: 'Işık YMM',
    color: '#0F2A47',
    footer: 'Şişli / İstanbul',
    logo: null,
    logoUnsupported: false,
  },
  layout: DEFAULT_TEMPLATE_LAYOUT,
  generatedAt: new Date(2026, 2, 5, 14, 7),
  generatedBy: 'Ayşe Öztürk',
  appVersion: '1.2.3',
  engineVersion: '4',
  excelFormulas: false,
  signature: DEFAULT_REPORT_SIGNATURE,
  ...changes,
});

/** A column of names and one of amounts. */
export const amountTable = (
  rows: TableSection['rows'],
  changes: Partial<TableSection> = {},
): TableSection => ({
  type: 'table',
  columns: [
    { key: 'ad', label: 'Kalem', weight: 3 },
    { key: 'tutar', label: 'Tutar', type: 'para' },
  ],
  rows,
  ...changes,
});

/**
 * Nothing is drawn on the canvas; only its size in pixels matters.
 */
export const pngOf = (width: number, height: number): Buffer =>
  createCanvas(width, height).toBuffer('image/png');

/**
 * The data must be a PNG, as the format is fixed.
 */
export const pictureOf = (data: Uint8Array, widthMm: number): ImageSection => ({
  type: 'image',
  data,
  imageFormat: 'png',
  alt: 'Satışlar',
  widthMm,
});
