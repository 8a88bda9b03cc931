// A second tap would break the sign-in off that the first has started. It counts again after 20 seconds, or a step back.
let lastSent = Number.NEGATIVE_INFINITY;
addEventListener("pageshow", () => {
  lastSent = Number.NEGATIVE_INFINITY;
});
addEventListener("submit", (event) => {
  if (event.timeStamp - lastSent < 20_000) event.preventDefault();
  else lastSent = event.timeStamp;
});

// After a wrong password, a reload or a step back asks for the page afresh in place of sending the password again.
history.replaceState(null, "");

// The entry page left its labels in the local store: the organisation may have changed them.
try {
  const labels = JSON.parse(localStorage.getItem("languageLabelList") || "{}");
  if (labels.lang_meta) document.documentElement.lang = labels.lang_meta;
  for (const element of document.querySelectorAll("[data-label]")) {
    const label = labels[element.dataset.label];
    if (label && typeof label === "string") element.textContent = label;
  }
} catch {
  // Without a store, the page keeps the texts that it came with.
}

const username = document.getElementById("username");
if (username) document.getElementById(username.value ? "password" : "username").focus();

// The page of a logout submits itself, because the person has already confirmed in the application.
document.querySelector("[name=logout]")?.form.submit();
