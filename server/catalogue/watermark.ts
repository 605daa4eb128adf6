// Writes on every page of a PDF for whom it was made. The marks are appended as an update of the file. That works for
// the PDFs of `npm run content`, which have a plain cross-reference table and no annotations.

const PAGE_OBJECT = /^(\d+) 0 obj\n(<<\/Type \/Page\n.*?)>>\nendobj/gms;

/** The flags mean: printed, and locked against changes. */
const markOf = (appearance: number) =>
  `<</Type /Annot /Subtype /Watermark /F 132 /Rect [57 16 537 32] /AP <</N ${appearance} 0 R>>>>`;

const appearanceOf = (line: string) => {
  const drawing = `BT /Mark 9 Tf 0.5 g 0 4 Td <${Buffer.from(line, 'latin1').toString('hex')}> Tj ET`;
  const font = '<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>';
  const form = `/Type /XObject /Subtype /Form /BBox [0 0 480 16] /Resources <</Font <</Mark ${font}>>>>`;
  return `<<${form} /Length ${drawing.length}>> stream\n${drawing}\nendstream`;
};

export const countPages = (pdf: Buffer): number => pdf.toString('latin1').match(PAGE_OBJECT)?.length ?? 0;

/** The line may only have Latin letters, because it is set in a standard font. */
export const withWatermark = (pdf: Buffer, line: string): Buffer => {
  let text = `${pdf.toString('latin1')}\n`;
  const trailer = text.slice(text.lastIndexOf('trailer'));
  const figure = (name: string) => Number(new RegExp(`${name}\\s(\\d+)`).exec(trailer)?.[1]);
  const appearance = figure('/Size');
  const objects = new Map([[appearance, appearanceOf(line)]]);
  let size = appearance + 1;
  for (const [, page, members] of text.matchAll(PAGE_OBJECT)) {
    objects.set(size, markOf(appearance));
    objects.set(Number(page), `${members}\n/Annots [${size} 0 R]>>`);
    size += 1;
  }

  let table = 'xref\n0 1\n0000000000 65535 f \n';
  for (const [number, object] of [...objects].sort(([one], [other]) => one - other)) {
    table += `${number} 1\n${String(text.length).padStart(10, '0')} 00000 n \n`;
    text += `${number} 0 obj\n${object}\nendobj\n`;
  }
  const ending = `<</Size ${size} /Root ${figure('/Root')} 0 R /Prev ${figure('startxref')}>>`;
  return Buffer.from(`${text}${table}trailer\n${ending}\nstartxref\n${text.length}\n%%EOF\n`, 'latin1');
};
