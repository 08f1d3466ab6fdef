/*
 * Writes the drawing part of a sheet, with one anchor for each picture. Only the upper left corner
 * is tied to a cell; the size is given outright, converted from pixels. A picture's position in
 * the list decides its relation, so Book must list the images in the same order.
 */
import { RELATIONS_SPACE, XML_START } from './xml.ts';

export interface Picture {
  data: Uint8Array;
  format: 'png' | 'jpeg';
  /** The cell of its upper left corner; both count from 0. */
  column: number;
  row: number;
  /** In pixels. */
  size: { width: number; height: number };
}

/**
 * A picture 200 pixels wide is written as 1,905,000 units.
 */
const UNITS_PER_PIXEL = 9525;
const DRAWING = 'http://schemas.openxmlformats.org/drawingml/2006';

function pictureXml({ column, row, size }: Picture, index: number): string {
  // Rounded because the format takes whole units only.
  const [width, height] = [size.width, size.height].map((pixels) => Math.round(pixels * UNITS_PER_PIXEL));
  // Used for both the anchor and the shape, so that the two agree.
  const extent = `cx="${width}" cy="${height}"`;
  return [
    '<xdr:oneCellAnchor>',
    `<xdr:from><xdr:col>${column}</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from>`,
    `<xdr:ext ${extent}/>`,
    '<xdr:pic>',
    `<xdr:nvPicPr><xdr:cNvPr id="${index + 2}" name="Picture ${index + 1}"/><xdr:cNvPicPr><a:picLocks noChangeAspect="1"/></xdr:cNvPicPr></xdr:nvPicPr>`,
    `<xdr:blipFill><a:blip r:embed="rId${index + 1}"/><a:stretch><a:fillRect/></a:stretch></xdr:blipFill>`,
    `<xdr:spPr><a:xfrm><a:off x="0" y="0"/><a:ext ${extent}/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></xdr:spPr>`,
    '</xdr:pic><xdr:clientData/></xdr:oneCellAnchor>',
  ].join('');
}

/** The pictures of one sheet, which keep their size whatever becomes of the cells below them. */
export const drawingXml = (pictures: readonly Picture[]): string =>
  `${XML_START}<xdr:wsDr xmlns:xdr="${DRAWING}/spreadsheetDrawing" xmlns:a="${DRAWING}/main" ${RELATIONS_SPACE}>${pictures.map(pictureXml).join('')}</xdr:wsDr>`;
