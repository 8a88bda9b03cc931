/*
 * Draws the top bar's button with the person's picture and name, and below it the menu that
 * fixedMenuList supplies. One state, isOpen, drives everything: hovering, clicking, Escape, a
 * press outside, a step back and choosing an entry all change it, and the listeners for closing
 * exist only while it is true. The entries are computed only while the menu is open, so every
 * opening asks their conditions again.
 */
import { IconChevronDown, IconChevronUp } from "@tabler/icons-react";
import { useEffect, useRef, useState } from "react";
import nobody from "../assets/user-profile.svg";
import { onBack } from "../common/navigation/back";
import { currentUser, type SignedInUser, signedInUser } from "../common/signed-in/user";
import { text } from "../common/texts/labels";
import { MenuIcon } from "./icons";
import { fixedMenuList } from "./user-menu-entries";

function Picture({ poiimagepath }: Pick<SignedInUser, "poiimagepath">) {
  // A missing or empty path and the placeholder name "no-image.png" all count as having no
  // picture.
  const isOwn = poiimagepath && poiimagepath !== "no-image.png";
  return (
    <img
      id="myuser"
      src={isOwn ? poiimagepath : nobody}
      onError={(event) => {
        // Changes the element directly, without state. Later renders leave it alone, since React
        // writes src again only when the value it was given changes.
        event.currentTarget.src = nobody;
      }}
      width={40}
      height={40}
      alt={text("userMenu_picture", "User Profile")}
    />
  );
}

/** The person's own menu in the top bar. It opens under a pointer, at a tap and by keyboard. */
export function UserMenu() {
  // The page renders once more after a sign-out.
  const [atStart] = useState(currentUser);
  // After a sign-out signedInUser() may have nothing, and the person kept from the first render
  // fills in, so that name and picture can still be drawn.
  const user = signedInUser() ?? atStart;
  const [isOpen, setOpen] = useState(false);
  const frame = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  // Minus infinity means never opened by hovering: the first tap or key press is then infinitely
  // later and passes the 400 ms test.
  const openedAt = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => {
    if (!isOpen) return;
    const closeOutside = (event: PointerEvent) => {
      // The frame includes the button, so pressing the button is left to its own click handler.
      // Closing here too would let that click open the menu again.
      if (!frame.current?.contains(event.target as Node)) setOpen(false);
    };
    const closeByKey = (event: KeyboardEvent) => {
      if (event.key !== "Escape") return;
      // Focus goes to the button only if it was within the menu, and before the list is removed;
      // otherwise it would be lost with the focused link. Focus elsewhere on the page is left
      // alone.
      if (frame.current?.contains(document.activeElement)) button.current?.focus();
      setOpen(false);
    };
    document.addEventListener("pointerdown", closeOutside);
    document.addEventListener("keydown", closeByKey);
    const stop = onBack(() => {
      setOpen(false);
      return true;
    });
    // Runs when the menu closes and when the component goes away, so no listener outlives the open
    // menu.
    return () => {
      stop();
      document.removeEventListener("pointerdown", closeOutside);
      document.removeEventListener("keydown", closeByKey);
    };
  }, [isOpen]);
  const Caret = isOpen ? IconChevronDown : IconChevronUp;
  return (
    <div
      id="navbarChildern"
      ref={frame}
      onPointerLeave={(event) => event.pointerType === "mouse" && setOpen(false)}
    >
      <button
        ref={button}
        type="button"
        className="right-menu"
        aria-expanded={isOpen}
        aria-controls="userMenu"
        onPointerEnter={(event) => {
          // A touch also fires pointerenter shortly before its click, and opening here would make
          // the two work against each other. Touch is therefore left to the click alone.
          if (event.pointerType !== "mouse" || isOpen) return;
          // Event timestamps share one clock. Entered at 1000 ms, a click at 1200 is 200 ms later
          // and ignored, while one at 1600 is 600 ms later and closes the menu.
          openedAt.current = event.timeStamp;
          setOpen(true);
        }}
        // Hovering has just opened the menu, so this click must not close it.
        onClick={(event) => event.timeStamp - openedAt.current > 400 && setOpen(!isOpen)}
      >
        <Picture poiimagepath={user.poiimagepath} />
        <span className="user-name" dir="auto">
          {user.userName}
        </span>
        <Caret
          size={16}
          className={`usercaret ${isOpen ? "fa-angle-down" : "fa-angle-up"}`}
          aria-hidden="true"
        />
      </button>
      <ul id="userMenu" className={`user-dropdown-menu ${isOpen ? "show-navbar-menu" : "hide-navbar-menu"}`}>
        {isOpen &&
          fixedMenuList().map(({ key, menuLabel, favIcon, favIconTitle, pageUrl, title, onClick }) => (
            <li key={key}>
              <a
                id={key}
                href={pageUrl ?? "#"}
                title={title?.()}
                data-user-menu-name={menuLabel}
                onClick={(event) => {
                  // Entries without an action, such as "my-profile", simply follow their link.
                  if (!onClick) return;
                  event.preventDefault();
                  // Move the focus to the button, so that a dialog can restore it after the list is gone.
                  button.current?.focus();
                  setOpen(false);
                  // Comes last, so that a dialog opened by the action finds the focus on the
                  // button, which stays, and not on a link about to vanish.
                  onClick();
                }}
              >
                <MenuIcon name={favIcon} title={favIconTitle?.()} /> {menuLabel}
              </a>
            </li>
          ))}
      </ul>
    </div>
  );
}
