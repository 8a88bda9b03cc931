import { type ReactNode, useEffect, useRef } from "react";

interface Props {
  id: string;
  className?: string;
  onSubmit(): void;
  children: ReactNode;
}

/** Opens at the end of a case, so it comes into view with its buttons. */
export function CaseForm({ id, className = "", onSubmit, children }: Props) {
  const form = useRef<HTMLFormElement>(null);
  useEffect(() => {
    form.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <form
      noValidate
      ref={form}
      id={id}
      className={`case-form ${className}`}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {children}
    </form>
  );
}
