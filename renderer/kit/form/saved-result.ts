/** Said where a result is saved after its form was changed: what was typed since isn't in it. */
export const SAVES_SHOWN_RESULT =
  'Form, hesaptan sonra değişti. Gösterilen sonuç ve onun girdileri kaydedilir; yeni girdileri kaydetmek için önce yeniden hesaplayın.';
