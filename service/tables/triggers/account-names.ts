import { sql } from "drizzle-orm";

/** Nobody may take as login name or address what is another person's: sign-in accepts both. */
export const accountNameRules = [
  sql`create or replace function keep_account_names() returns trigger language plpgsql as $$
  begin
    if tg_op = 'UPDATE' then
      if (new.login_name, new.email_id) is not distinct from (old.login_name, old.email_id) then return null; end if;
      delete from account_name where account_id = new.id;
    end if;
    insert into account_name (name, account_id)
    select distinct lower(trim(name)), new.id from unnest(array[new.login_name, new.email_id]) name where trim(name) <> '';
    return null;
  end $$`,
  sql`create or replace trigger keep_account_names after insert or update of login_name, email_id on account
  for each row execute function keep_account_names()`,
];
