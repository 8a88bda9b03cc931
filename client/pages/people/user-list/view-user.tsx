import { Button, Checkbox } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import type { PersonRecord } from "../../../../contract/people";
import placeholder from "../../../assets/user-profile.svg";
import { text } from "../../../common/texts/labels";
import { DetailList } from "../../../parts/detail-list";
import { Note } from "../../../parts/note";
import { ActiveBadge } from "../active-badge";
import { caption, typeName } from "../captions";
import classes from "../people.module.css";
import { Section } from "../person-fields";

interface Props {
  record: PersonRecord;
  /** Missing for those who change nobody. */
  onEdit?(): void;
}

export function ViewUser({ record, onEdit }: Props) {
  // A picture that the person has put into the own profile comes as its address.
  const picture = record.poiImage.startsWith("/") ? record.poiImage : placeholder;
  return (
    <div className={classes.stack}>
      <div className={classes.portrait}>
        <img src={picture} alt="" />
        <strong>{record.userName}</strong>
        {onEdit && !record.whyUnchangeable && (
          <Button
            variant="light"
            leftSection={<IconPencil size={18} />}
            title={text("default_edituser", "Edit User")}
            onClick={onEdit}
          >
            {text("default_edit", "Edit")}
          </Button>
        )}
      </div>
      {onEdit && record.whyUnchangeable && <Note>{record.whyUnchangeable}</Note>}
      <Section title={caption("userInformation")}>
        <DetailList
          details={[
            [caption("firstName"), record.firstName],
            [caption("lastName"), record.lastName],
            [caption("gender"), record.gender && caption(record.gender === "F" ? "F" : "M")],
            [caption("cellPhone"), record.cellPhone],
            [caption("email"), record.email],
            [caption("address1"), record.address1],
          ]}
        />
      </Section>
      <Section title={caption("organizational")}>
        <DetailList
          details={[
            [caption("grade"), typeName(record) || text("people_none", "N/A")],
            [caption("classId"), record.className || text("people_none", "N/A")],
            [caption("loginTypeId"), typeName(record)],
            [caption("active"), <ActiveBadge key="status" active={record.active} />],
            [
              caption("isAdmin"),
              <Checkbox
                key="admin"
                aria-label={caption("isAdmin")}
                checked={record.isAdmin}
                disabled
                readOnly
              />,
            ],
            [caption("reportTo"), record.reportToStr],
          ]}
        />
      </Section>
    </div>
  );
}
