// Draws the photos, X-rays and the document in the files of the demonstration's patients:
// node scripts/draw-demo-files.ts
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { chromium } from "playwright";
import { findChromium } from "./chromium.ts";

/**
 * The results are written among the platform's sources, over the files of an earlier run.
 */
const folder = join(import.meta.dirname, "../platform/seed/files");
/**
 * Also the size of the viewport and the viewBox, so one unit of a drawing is one pixel. The
 * backgrounds repeat 600 and 380 as plain numbers and have to change along with these.
 */
const [width, height] = [600, 380];

/** Widths of the teeth from the middle of the arch to its side. */
const UPPER = [58, 46, 48, 42, 40];
const LOWER = [36, 38, 42, 40, 42];
/** How crooked each tooth is before the treatment: its turn in degrees, and its shift up or down. */
const TURNS = [9, -14, 12, -5, 2, -11, 16, -8, 4, -2];
/**
 * Entries 0 to 4 belong to the left side and 5 to 9 to the right, each counted from the middle.
 * That fits only while an arch has five widths.
 */
const SHIFTS = [-5, 9, -8, 3, 0, 4, -10, 7, -2, 1];

/** A smile with braces. `crooked` goes from 1 at the beginning to 0 at the end. */
function smile(crooked: number, hasBraces: boolean): string {
  // `top` is the height at which the middle teeth are centred, and `length` is how tall they are.
  const arch = (widths: number[], top: number, length: number, isLower: boolean) => {
    const teeth: string[] = [];
    const brackets: [number, number][] = [];
    for (const side of [-1, 1]) {
      // The distance from the middle that is already taken on this side. The first upper tooth, 58
      // wide, is centred at 300 - 29 = 271 on the left and at 329 on the right.
      let x = 0;
      for (const [place, wide] of widths.entries()) {
        const index = place + (side > 0 ? widths.length : 0);
        // Makes teeth shorter and darker towards the side: 1 for the first, 0.72 for the fifth,
        // which in the upper arch is 75 tall instead of 104.
        const depth = 1 - place * 0.07;
        const middle = 300 + side * (x + wide / 2);
        // Crooked teeth overlap by 2 at the beginning, and straight ones stand 1 apart at the end.
        x += wide + 1 - crooked * 3;
        // Y grows downwards, so a negative bend lifts the sides into a smile: by 41.6 at the fifth
        // upper tooth.
        const bend = place * place * (isLower ? -2.2 : -2.6);
        const y = top + bend + crooked * (SHIFTS[index] ?? 0) * (isLower ? -1 : 1);
        const tall = length * depth;
        const turn = crooked * (TURNS[index] ?? 0);
        // Corner radii at the top and the bottom of the tooth. The biting edge gets 8 and the end
        // at the gum 16. Twice the radius must stay below the tooth's width, and the narrowest,
        // 36, leaves 4.
        const [round, flat] = isLower ? [8, 16] : [16, 8];
        teeth.push(`<path transform="translate(${middle} ${y}) rotate(${turn})" fill="url(#enamel)" stroke="#b9a583"
          stroke-width="1.2" style="filter:brightness(${depth})" d="M${-wide / 2} ${-tall / 2 + round} q0 ${-round} ${round} ${-round}
          h${wide - 2 * round} q${round} 0 ${round} ${round} V${tall / 2 - flat} q0 ${flat} ${-flat} ${flat}
          h${-wide + 2 * flat} q${-flat} 0 ${-flat} ${-flat}z"/>`);
        brackets.push([middle, y]);
      }
    }
    // They were collected from the middle outwards, one side after the other. Without sorting from
    // left to right the wire would double back across the mouth.
    brackets.sort(([a], [b]) => a - b);
    // Each pair turns into "x,y" when joined, which is the form that `points` takes.
    const wire = `<polyline points="${brackets.join(" ")}" fill="none" stroke="#8f98a3" stroke-width="2.5"/>`;
    const metal = brackets.map(
      ([x, y]) =>
        `<rect x="${x - 7}" y="${y - 6}" width="14" height="12" rx="2" fill="#c9d0d8" stroke="#6e7782"/>
         <circle cx="${x}" cy="${y}" r="3" fill="#7fb4dd"/>`,
    );
    // Later shapes cover earlier ones, so the wire lies on the teeth and the brackets on the wire.
    return teeth.join("") + (hasBraces ? wire + metal.join("") : "");
  };
  return `<defs>
      <linearGradient id="enamel" x1="0" y1="0" x2="0" y2="1">
        <stop stop-color="#efe3c8"/><stop offset=".5" stop-color="#fbf6ea"/><stop offset="1" stop-color="#e9e4da"/>
      </linearGradient>
      <radialGradient id="gums"><stop stop-color="#d98787"/><stop offset="1" stop-color="#8c3a42"/></radialGradient>
    </defs>
    <rect width="600" height="380" fill="#5b1f27"/>
    <ellipse cx="300" cy="95" rx="300" ry="92" fill="url(#gums)"/>
    <ellipse cx="300" cy="312" rx="280" ry="80" fill="url(#gums)"/>
    <ellipse cx="300" cy="205" rx="235" ry="40" fill="#2c0d12"/>
    ${arch(LOWER, 252, 78, true)}${arch(UPPER, 160, 104, false)}`;
}

/** One tooth of an X-ray, its crown up: two roots, and the canals in them. */
const bone = (tooth: string, more: string) => `<defs>
      <filter id="soft"><feGaussianBlur stdDeviation="1.6"/></filter>
      <filter id="cloud" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="14"/></filter>
      <filter id="grain"><feTurbulence baseFrequency=".7" numOctaves="2"/>
        <feColorMatrix values="0 0 0 0 .7  0 0 0 0 .7  0 0 0 0 .7  .5 0 0 0 -.12"/></filter>
      <g id="tooth">${tooth}</g>
    </defs>
    <rect width="600" height="380" fill="#090b0d"/>${more}
    <rect width="600" height="380" filter="url(#grain)" opacity=".28"/>`;

/**
 * The origin lies at the neck, with the crown up to -36 and the roots down to 62, so a `use`
 * places and turns the tooth around its neck. The canals come last to stay visible.
 */
const MOLAR = `<path fill="#aeb4b8" d="M-24 0 Q-27 -34 -14 -36 Q0 -30 14 -36 Q27 -34 24 0 Q24 40 15 62 Q9 64 7 30 Q0 18 -7 30
    Q-9 64 -15 62 Q-24 40 -24 0z"/>
  <path fill="#e8ecee" d="M-24 -2 Q-27 -34 -14 -36 Q0 -30 14 -36 Q27 -34 24 -2 Q0 -12 -24 -2z"/>
  <path fill="none" stroke="#4d5357" stroke-width="3" d="M0 -8 Q-11 10 -12 52 M0 -8 Q11 10 12 52"/>`;

/** Both jaws, with a wisdom tooth that lies against its neighbour. */
function panorama(): string {
  const teeth: string[] = [];
  // Steps through halves, which gives 14 teeth to a jaw and none on the middle line: the nearest
  // stand at 284 and 316, the outermost at 92 and 508.
  for (let place = -6.5; place <= 6.5; place++) {
    const x = 300 + place * 32;
    const bend = place * place * 1.1;
    const size = 0.6 + Math.abs(place) * 0.024;
    teeth.push(`<use href="#tooth" transform="translate(${x} ${228 - bend}) scale(${size})"/>`);
    // The negative vertical scale turns the tooth over, roots up. In the middle the upper crowns
    // end near 194 and the lower ones begin near 206, which leaves a dark gap.
    teeth.push(`<use href="#tooth" transform="translate(${x} ${172 - bend}) scale(${size} ${-size})"/>`);
  }
  // Turned by 58 degrees, its crown points at the last lower tooth, whose neck is at 92.
  teeth.push('<use href="#tooth" transform="translate(52 186) rotate(58) scale(.76)"/>');
  teeth.push('<use href="#tooth" transform="translate(544 166) scale(.74)"/>');
  const jaws = `<path filter="url(#cloud)" fill="none" stroke="#5f666b" stroke-width="92" stroke-linecap="round"
      d="M22 60 Q50 286 300 282 Q550 286 578 60"/>
    <path filter="url(#cloud)" fill="none" stroke="#43494d" stroke-width="70" d="M60 70 Q300 190 540 70"/>`;
  return bone(MOLAR, `${jaws}<g filter="url(#soft)">${teeth.join("")}</g>`);
}

/** Three teeth near by; the roots of the middle one are filled. */
function smallXray(): string {
  // Follows the same line as the canals in MOLAR, but wider, 4.5 against 3, so that white covers
  // the dark. When the canals there move, these must move too.
  const filled = `<path fill="none" stroke="#fff" stroke-width="4.5" d="M0 -8 Q-11 10 -12 52 M0 -8 Q11 10 12 52"/>
    <path fill="#fff" d="M-12 -26 h24 l-6 16 h-12z"/>`;
  // The filling shares a group with its tooth, so one shift and scale keeps the two aligned.
  const teeth = `<use href="#tooth" transform="translate(120 150) scale(2.6)"/>
    <g transform="translate(300 150) scale(2.9)"><use href="#tooth"/>${filled}</g>
    <use href="#tooth" transform="translate(482 150) scale(2.6)"/>`;
  // Reaches to 400, below the picture, so its lower edge is out of sight while the upper one fades
  // out behind the teeth.
  const jaw = '<rect y="170" width="600" height="230" fill="#5a6166" filter="url(#cloud)"/>';
  return bone(MOLAR, `${jaw}<g filter="url(#soft)">${teeth}</g>`);
}

const paper = (content: string) => `<html lang="ar" dir="rtl"><style>
    body { font: 15px "DejaVu Sans", sans-serif; margin: 40px } td { padding: 8px 24px 8px 0 } h1 { font-size: 22px }
  </style>
  <h1>عيادة النخلة لطب الأسنان</h1>${content}</html>`;

/**
 * Cells are left open in these tables: the HTML parser closes them at the next cell or at the end
 * of the row.
 */
const estimate = paper(`<p>تقدير كلفة العلاج · أحمد كاظم جبار</p>
  <table>
    <tr><td>جسر زركون ثلاث قطع<td>525,000 د.ع</tr>
    <tr><td>تنظيف وتلميع<td>50,000 د.ع</tr>
  </table>
  <p>الأسعار صالحة لمدة شهر.</p>`);

const xrayReport = paper(`<p>تقرير الأشعة قبل التقويم · سارة علي حسين</p>
  <table>
    <tr><td>البانوراما<td>كل الأسنان موجودة، وأضراس العقل لم تبزغ بعد</tr>
    <tr><td>الأشعة الجانبية<td>نمو الفكين طبيعي</tr>
  </table>
  <p>لا حاجة لقلع أي سن قبل التقويم.</p>`);

mkdirSync(folder, { recursive: true });
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage({ viewport: { width, height } });
// The keys become the file names. The first and the last smile are without braces, before and
// after the treatment.
for (const [name, drawing] of Object.entries({
  "smile-1": smile(1, false),
  "smile-2": smile(0.65, true),
  "smile-3": smile(0.3, true),
  "smile-4": smile(0.06, true),
  "smile-5": smile(0, false),
  panorama: panorama(),
  "root-filling": smallXray(),
})) {
  // Replaces the whole page, so ids such as "tooth" never meet those of another drawing. Without
  // the style, the body's margin would push the drawing out of the viewport.
  await page.setContent(
    `<style>body{margin:0}svg{display:block}</style>
     <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${drawing}</svg>`,
  );
  await page.screenshot({ path: join(folder, `${name}.jpg`), type: "jpeg", quality: 50 });
}
for (const [name, content] of Object.entries({ estimate, "xray-report": xrayReport })) {
  await page.setContent(content);
  await page.pdf({ path: join(folder, `${name}.pdf`), width: "148mm", height: "105mm", tagged: false });
}
// An open browser would keep the script from ending.
await browser.close();
