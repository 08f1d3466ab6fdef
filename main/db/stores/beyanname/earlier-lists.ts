/*
 * Turns the invoices held as a JSON array in rows_json into rows of reconciliation_file_rows, with
 * FIELDS pairing columns and JSON members.
 */
import type { Db } from '../../connection.ts';

const FIELDS = {
  row_no: 'rowNo',
  belge_no: 'belgeNo',
  ettn: 'ettn',
  tarih: 'tarih',
  karsi_vkn: 'karsiVkn',
  karsi_unvan: 'karsiUnvan',
  matrah_minor: 'matrahMinor',
  kdv_minor: 'kdvMinor',
  toplam_minor: 'toplamMinor',
  iade: 'iade',
};

/** An earlier build kept the invoices of a list in one text of many megabytes. */
export function moveListRows({ statements }: Db): void {
  const held = "rows_json <> '' AND json_valid(rows_json)";
  const values = Object.values(FIELDS).map((field) => `value ->> '$.${field}'`);
  statements
    .prepare(
      `INSERT INTO reconciliation_file_rows (file_id, ${Object.keys(FIELDS)})
       SELECT f.id, ${values} FROM reconciliation_files f, json_each(rows_json) WHERE ${held}`,
    )
    .run();
  // Must follow the copy, under the same condition: emptied texts aren't copied twice by another
  // call, and invalid JSON stays as it was.
  statements.prepare(`UPDATE reconciliation_files SET rows_json = '' WHERE ${held}`).run();
}
