import { PasswordInput, type PasswordInputProps } from "@mantine/core";
import { IconEye, IconEyeOff } from "@tabler/icons-react";
import { text } from "../common/texts/labels";

const Eye = ({ reveal }: { reveal: boolean }) => (reveal ? <IconEye size={20} /> : <IconEyeOff size={20} />);

/** A password field. Its text can be revealed, so a phone's keyboard must not correct it. */
export const SecretInput = (props: PasswordInputProps) => (
  <PasswordInput
    autoCapitalize="none"
    autoCorrect="off"
    spellCheck={false}
    visibilityToggleIcon={Eye}
    visibilityToggleFocusable
    visibilityToggleButtonProps={{ "aria-label": text("entry_showPassword", "Toggle password visibility") }}
    {...props}
  />
);
