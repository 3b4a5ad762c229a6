// The signs on the buttons of the chart's header. The pencil is a letter, as everywhere on the chart.
const PATHS = {
  swap: "M4 8.5h15M15.5 5 19 8.5 15.5 12M20 15.5H5M8.5 12 5 15.5 8.5 19",
  copy: "M9 9h11v11H9zM5.5 15H4V4h11v1.5",
  back: "m14.5 5-7 7 7 7",
};

export const Icon = ({ name }: { name: keyof typeof PATHS }) => (
  <svg viewBox="0 0 24 24" aria-hidden="true">
    <path d={PATHS[name]} />
  </svg>
);

export const Pencil = () => <span aria-hidden="true">✎</span>;
