interface SpinnerProps {
  color: string;
  size?: number;
}

/** Turns while something is on its way; the text beside it says what. */
export function Spinner({ color, size = 36 }: SpinnerProps) {
  return (
    <span
      aria-hidden="true"
      className="spinner"
      style={{ width: size, height: size, borderWidth: Math.max(2, size / 10), color }}
    />
  );
}
