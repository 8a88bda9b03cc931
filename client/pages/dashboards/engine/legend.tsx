import classes from "./engine.module.css";

interface Props {
  names: string[];
  colors: string[];
  /** Shown behind the names. */
  values?: string[];
}

/** In the page's own text: it wraps at any width, where the library's would be cut or paged. */
export const Legend = ({ names, colors, values }: Props) => (
  <ul className={classes.legend}>
    {names.map((name, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two series may share a name.
      <li key={i}>
        <i style={{ background: colors[i % colors.length] }} />
        <span>{name}</span>
        {values && <b>{values[i]}</b>}
      </li>
    ))}
  </ul>
);
