/*
 * Offers a row for each contact detail that whoSignsIn yields, with a button that requests the
 * one-time password by that channel. The field is disabled and shows the contact as masked by
 * transformEntry. The button passes on just the channel, and onSendOTP reads the full contact
 * again for itself. An empty detail draws no row, so with neither on record only the heading and
 * the way back remain.
 */
import { Button, TextInput } from "@mantine/core";
import { IconDeviceMobile, IconMail } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { text, textUnlessEnglish } from "../../../common/texts/labels";
import { type Channel, onSendOTP, whoSignsIn } from "./code-step";
import "./code-step.css";
import { transformEntry } from "./masking";

interface Row {
  channel: Channel;
  contact: string;
  name: string;
  icon: ReactNode;
}

function ChannelRow({ channel, contact, name, icon }: Row) {
  // Gives "emailContact" or "phoneContact". Both buttons carry the same word, so aria-describedby
  // needs this id to tell a screen reader which contact is meant.
  const id = `${channel}Contact`;
  return (
    <div className="code-channel">
      <TextInput
        id={id}
        aria-label={name}
        placeholder={name}
        leftSection={icon}
        value={transformEntry(contact, channel)}
        disabled
        size="md"
      />
      <Button size="md" aria-describedby={id} onClick={() => onSendOTP(channel)}>
        {text("default_submit", "Send")}
      </Button>
    </div>
  );
}

/** Where the one-time password shall go: the address or the number on record. */
export function CodeChannels() {
  const { emailId, notificationMobile } = whoSignsIn();
  return (
    <>
      <h2>{text("lblChooseOTP", "Choose where to get your one-time password")}</h2>
      {emailId && (
        <ChannelRow
          channel="email"
          contact={emailId}
          name={textUnlessEnglish("default_email", "email")}
          icon={<IconMail size={20} />}
        />
      )}
      {notificationMobile && (
        <ChannelRow
          channel="phone"
          contact={notificationMobile}
          name={textUnlessEnglish("default_cellphone", "Mobile No.")}
          icon={<IconDeviceMobile size={20} />}
        />
      )}
      <Button variant="default" size="md" fullWidth mt={26} component="a" href="index">
        {text("back_new", "Back")}
      </Button>
    </>
  );
}
