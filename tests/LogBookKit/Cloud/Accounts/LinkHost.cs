/*
 * Serves the pages that confirm an address or set a new password. Each link carries a secret that
 * CloudUsers looks up together with the page's name, so a link for one page does not work on the
 * other. A handler finds the user, saves the change and only then uses up the link; from then on
 * the lookup finds nothing and UsedUp answers with 404.
 */
using System.Net;
using Corvane.LogBook.Accounts;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Routing;

namespace Corvane.TestKit;

/// <summary>The pages to which the links in the cloud's e-mails lead.</summary>
public sealed class LinkHost : CloudHost
{
    /// <summary>
    /// Each constant is both the route and part of the key under which the link is stored, so links
    /// have to be sent with these same names.
    /// </summary>
    public const string Confirm = "confirm";
    public const string NewPassword = "new-password";

    public override void Map(IEndpointRouteBuilder routes, LocalCloud cloud)
    {
        routes.MapGet(Confirm, (HttpContext context, string link) =>
        {
            if (cloud.Users.FindByLink(Confirm, link) is not { } user) return UsedUp(context);
            cloud.Users.Save(user with { IsVerified = true });
            cloud.Users.UseLink(Confirm, link);
            return Page(context, $"{WebUtility.HtmlEncode(user.Email)} is confirmed. You can sign in now.");
        });
        // Showing the form leaves the link usable, so the page can be reloaded; only a successful
        // post uses it up.
        routes.MapGet(NewPassword, (HttpContext context, string link)
            => cloud.Users.FindByLink(NewPassword, link) is { } user ? Page(context, Form(user)) : UsedUp(context));
        routes.MapPost(NewPassword, async (HttpContext context, string link) =>
        {
            // A missing field gives an empty string here, not null.
            var password = (await context.Request.ReadFormAsync())["password"].ToString();
            if (cloud.Users.FindByLink(NewPassword, link) is not { } user)
            {
                await UsedUp(context);
                return;
            }

            // The application would not take it either.
            if (CloudValidation.ValidatePasswordMessage(password, password).Length > 0)
            {
                // The link is kept, so the form can be sent again with a better password.
                await Page(context, "This password is too weak." + Form(user), 400);
                return;
            }

            // Only they can have opened the link.
            cloud.Users.Save(user.WithPassword(password) with { IsVerified = true });
            cloud.Users.UseLink(NewPassword, link);
            await Page(context, "Your new password is set. You can sign in now.");
        });
    }

    /// <summary>
    /// The form has no action, so the browser posts it to the address it came from, with the link
    /// still in the query.
    /// </summary>
    private static string Form(CloudUser user) => $"""
        <form method="post">A new password for {WebUtility.HtmlEncode(user.Email)}:
        <input name="password" type="password" autofocus> <button>Set</button></form>
        """;

    private static Task UsedUp(HttpContext context) => Page(context, "This link has been used.", 404);

    private static Task Page(HttpContext context, string text, int status = 200)
        => context.Answer($"<!DOCTYPE html><html><title>Corvane</title><body>{text}</body></html>", status, "text/html; charset=utf-8");
}
