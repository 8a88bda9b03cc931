/** A form's errors: the first rule that fails, as [field, whether it fails, message]. */
export function firstFault(...rules: [field: string, fails: boolean, message: string][]) {
  const [field, , message] = rules.find(([, fails]) => fails) ?? [];
  return field ? { [field]: message } : {};
}
